import type { Track, TrackDbObj } from '~/commons/types'
import type { TrackRow } from '~/model/sqlite/Sqlite'
import { isAbsent } from '~/util/maybe'

const BOTTLEZ = ['FEED.BOTTLE', 'FEED.COMBO']

/** "FEED.BOTTLE" for a record of type "FEED" with the feed type "BOTTLE". */
export const toTrackTypeKey = ({ type, feedType }: TrackDbObj): string =>
  text(feedType) ? `${type}.${feedType}` : `${type}`

/** Whether the row needs more than the stored record itself says. */
export const needsDecoding = (trackTypeKey: string): boolean => BOTTLEZ.includes(trackTypeKey)

/** The row of a stored record; nothing for one without a type or a begin, which no query could ever find. */
export function toRow(record: TrackDbObj, key: string, familyKey: string, track: Track | null): TrackRow | undefined {
  const beginDt = instant(record.beginDt)
  if (!text(record.type) || beginDt === null) return undefined
  const trackTypeKey = toTrackTypeKey(record)
  const flags = BOTTLEZ.includes(trackTypeKey) ? track : null
  return {
    key,
    etag: text(record.etag),
    updateDt: instant(record.updateDt),
    json: JSON.stringify(record),
    beginDt,
    familyKey,
    childKey: text(record.childKey),
    trackGroupKey: `${record.type}`.split('.', 1)[0] ?? '',
    trackTypeKey,
    endDt: instant(record.endDt),
    formulaName: text(record.formulaName),
    medicineName: null,
    note: text(record.note),
    hasFeedBottleVolume: flags && flag(flags.bottleVolume),
    hasFeedBottleBreastMilkVolume: flags && flag(flags.bottleBreastMilkVolume),
    hasFeedBottleFormulaVolume: flags && flag(flags.bottleFormulaVolume),
  }
}

const text = (value: unknown): string | null => (typeof value === 'string' && value !== '' ? value : null)
const flag = (value: unknown): number => (isAbsent(value) ? 0 : 1)

/** Old records hold some instants as texts. */
function instant(value: unknown): number | null {
  const ms = typeof value === 'string' ? Date.parse(value) : value
  return typeof ms === 'number' && Number.isFinite(ms) ? Math.round(ms) : null
}
