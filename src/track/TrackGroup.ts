/** The catalogue of track groups: one item a card of the home screen. */
import { allTrackGroupKeyz } from '~/commons/keyz'
import type { TrackGroupKey } from '~/commons/types'
import type { EnumOf } from '~/util/enum'
import { dict } from '~/util/value'
import { GrowGroupItem } from './group/GrowGroupItem'
import { RowsGroupItem, type RowsGroupProps } from './group/RowsGroupItem'
import { SummaryGroupItem } from './group/SummaryGroupItem'
import type { TrackGroupItem, TrackGroupProps } from './group/TrackGroupItem'
import { TrackType } from './TrackType'

/**
 * Spread into the props of the groups whose keys start with PARENT_; groups such as FEED leave
 * `childTypeKey` unset. `as const` keeps the literal type 'PARENT', where a plain object would
 * widen to `string`.
 */
const PARENT = { childTypeKey: 'PARENT' } as const
const PREGNANCY = { childTypeKey: 'PREGNANCY' } as const

/**
 * Takes the props now and the key later, so a row of the table below names its key once, as the
 * property name. No item exists until the returned function is called with that key.
 */
const rows = (props: RowsGroupProps) => (key: TrackGroupKey) => new RowsGroupItem(key, props)
const summary = (props: TrackGroupProps) => (key: TrackGroupKey) => new SummaryGroupItem(key, props)

/**
 * The mapped type demands a builder for each `TrackGroupKey`, so a new key doesn't compile until
 * it has a row here. The order of rows has no effect, as `all` follows `allTrackGroupKeyz`. The
 * MEDICAL row reads `TrackType.byKey` while this table is being evaluated, so the catalogue of
 * types has to be complete before this module runs; an import from there back to here would break
 * that order.
 */
const groupz: { [K in TrackGroupKey]: (key: TrackGroupKey) => TrackGroupItem } = {
  FEED: summary({ label: 'Feed', emptyLabel: 'Track a feeding session', reminder: true }),
  PUMP: summary({ label: 'Pump', emptyLabel: 'Track a pumping session', reminder: true }),
  DIAPER: summary({ label: 'Diaper', emptyLabel: 'Track a diaper change', reminder: true }),
  SLEEP: summary({ label: 'Sleep', emptyLabel: 'Track a sleep session', reminder: true }),
  ROUTINE: summary({ label: 'Routine', emptyLabel: 'Track a routine or create your own' }),
  ALBUM: rows({
    label: 'Baby Firsts',
    emptyLabel: 'Track memorable moments',
    inHistory: false,
    link: { nav: '/history/album', paramsFn: 'historyAlbumParamsFn' },
    itemNavToSection: false,
    emptyForm: true,
  }),
  // Written out because `rows` builds a plain `RowsGroupItem`, while growth needs the subclass
  // that puts a row for each measure ahead of the other types' rows.
  GROW: (key) =>
    new GrowGroupItem(key, {
      label: 'Growth',
      inHistory: false,
      link: { nav: '/history/grow', paramsFn: 'historyGrowParamsFn' },
    }),
  MEDICAL: rows({
    label: 'Health',
    reminder: true,
    reminderLabel: 'Medication',
    getReminderImageProps: TrackType.byKey['MEDICAL.MEDICINE'].getImageProps,
    link: { nav: '/history/medical', paramsFn: 'historyMedicalParamsFn' },
  }),

  PARENT_DRINK: summary({ ...PARENT, label: 'Hydration', emptyLabel: 'Track your water intake' }),
  PARENT_FEED: summary({ ...PARENT, label: 'Nutrition', emptyLabel: "Track what you're eating" }),
  PARENT_MEDICAL: rows({
    ...PARENT,
    label: 'Health',
    emptyLabel: 'Track your health',
    link: { nav: '/history/medical', paramsFn: 'historyMedicalParamsFn' },
    itemNavToSection: false,
    emptyForm: true,
  }),
  PARENT_MOOD: summary({ ...PARENT, label: 'Mood', emptyLabel: 'Track your mood' }),
  PARENT_NOTE: rows({
    ...PARENT,
    label: 'Journal',
    emptyLabel: 'Write a journal entry',
    link: { nav: '/history/parent/note', paramsFn: 'historyParentNoteParamsFn' },
    emptyForm: true,
  }),
  PARENT_ROUTINE: summary({ ...PARENT, label: 'Routine', emptyLabel: 'Track a routine' }),
  PARENT_SLEEP: summary({ ...PARENT, label: 'Sleep', emptyLabel: 'Track your sleep' }),

  PREGNANCY_APPOINTMENT: summary({ ...PREGNANCY, label: 'Appointment', emptyLabel: 'Track your appointments' }),
  PREGNANCY_HEALTH: rows({ ...PREGNANCY, label: 'Vitals', emptyLabel: 'Track your health' }),
  PREGNANCY_MEDICINES: rows({ ...PREGNANCY, label: 'Medication', emptyLabel: 'Track your medication' }),
  PREGNANCY_SYMPTOMS: rows({ ...PREGNANCY, label: 'Symptoms', emptyLabel: 'Track your symptoms' }),
  PREGNANCY_MOOD: summary({ ...PREGNANCY, label: 'Mood', emptyLabel: 'Track your mood' }),
  PREGNANCY_NOTE: rows({
    ...PREGNANCY,
    label: 'Journal',
    emptyLabel: 'Write a journal entry',
    link: { nav: '/pregnancy/activity/note', paramsFn: 'historyPregnancyNoteParamsFn' },
    emptyForm: true,
  }),
}

interface TrackGroupCatalogue extends EnumOf<TrackGroupItem> {
  readonly allKeyz: readonly TrackGroupKey[]
  /**
   * A known key gives an item without a check, e.g. `byKey.FEED`; any other string gives an item
   * or undefined, so the caller has to handle both.
   */
  readonly byKey: { readonly [K in TrackGroupKey]: TrackGroupItem } & {
    readonly [key: string]: TrackGroupItem | undefined
  }
}

/**
 * Runs once, when the module loads: 'FEED' picks `groupz.FEED` and is then passed to it, which
 * gives a `SummaryGroupItem` with the key 'FEED'. The items are shared by all who import the
 * catalogue.
 */
const all = allTrackGroupKeyz.map((key) => groupz[key](key))

/**
 * `byKey` is filled from `all`, so both lead to the same objects. The cast promises an item for
 * each `TrackGroupKey`, which holds only while `allTrackGroupKeyz` lists them all.
 */
export const TrackGroup: TrackGroupCatalogue = {
  all,
  allKeyz: allTrackGroupKeyz,
  byKey: dict(all.map((item) => [item.key, item] as const)) as TrackGroupCatalogue['byKey'],
}
