import type { Track, TrackTypeKey } from '~/commons/types'
import type { Ui } from '~/ui/uiConfig'
import { beginOfDay } from '~/util/date'
import { dtToday } from '~/util/format'
import { sortBy } from '~/util/list'
import type { NextReminder, SectionOptions, TrackGroupSection, TrackSummary } from '../types'
import { isRunning } from './isRunning'
import { TrackGroupItem, typeOf } from './TrackGroupItem'

/** A card about what runs or else the newest record, with the records of the current window and the next reminders. */
export class SummaryGroupItem extends TrackGroupItem {
  override toSection(
    summary: TrackSummary | undefined,
    trackTypeKeyz: readonly TrackTypeKey[],
    nowDt: Date,
    ui: Ui,
    options: SectionOptions = {},
  ): TrackGroupSection {
    const prevLast = options.getPrevLastTrackFn?.(summary, this.key, trackTypeKeyz)
    const trackz = options.getTrackzFn?.(summary, this.key, trackTypeKeyz) ?? []
    // behind a feed that was entered later, a running one could no longer be stopped from here
    const first =
      trackz.find((track) => isRunning(track, nowDt)) ?? options.getFirstTrackFn?.(summary, this.key, trackTypeKeyz)
    return {
      ...super.toSection(summary, trackTypeKeyz, nowDt, ui, options),
      ...this.toSummarySection(first, prevLast, trackz, trackTypeKeyz, summary?.[this.key]?.minDt, nowDt, ui, options),
      sectionType: 'summary',
    }
  }

  toSummarySection(
    first: Track | undefined,
    prevLast: Track | undefined,
    trackz: readonly Track[],
    trackTypeKeyz: readonly TrackTypeKey[],
    minDt: Date | undefined,
    nowDt: Date,
    ui: Ui,
    options: SectionOptions,
  ): Partial<TrackGroupSection> {
    const type = first && typeOf(first.trackTypeKey)
    const timer = Boolean(first && type?.isTimer(first))
    // an icon only helps to tell several types apart
    const detailOptions = { ...options, noImage: trackTypeKeyz.length < 2 }
    const timerItem = timer && first && type?.toDetailTimer?.(first, nowDt, ui, detailOptions)
    const rest = timer ? trackz.filter((track) => track.key !== first?.key) : trackz
    return {
      ...(first && type ? type.toSectionHeader(first, nowDt, ui) : { empty: true, trailing: this.emptyLabel }),
      ...this.toSectionNextz(trackz, nowDt, ui, options),
      getImageProps: type?.getImageProps ?? this.getImageProps,
      itemz: [
        ...(timerItem ? [timerItem] : []),
        ...rest.map((track) => {
          const type = typeOf(track.trackTypeKey)
          const timerItem = isRunning(track, nowDt) && type.toDetailTimer?.(track, nowDt, ui, detailOptions)
          return timerItem || type.toDetail(track, nowDt, ui, detailOptions)
        }),
      ],
      navPrevLast: {
        routeName: '/history',
        params: { selectedDate: prevLast && beginOfDay(prevLast.beginDt).toISOString() },
      },
      prevHint: minDt && dtToday(minDt, nowDt, { ...ui, hideDateWithin24Hours: true, yday: 'YD', ...options }),
      timer,
    }
  }

  /** The next reminders of kinds that belong to this group. */
  toSectionNextz(
    trackz: readonly Track[],
    nowDt: Date,
    ui: Ui,
    options: SectionOptions,
  ): { nextz: NextReminder[] } | undefined {
    const { getReminderTrackzFn, reminderz, ReminderType } = options
    if (!reminderz) return undefined
    const entries = sortBy(Object.entries(reminderz), ([key, reminder]) => [reminder.name, reminder.index, key])
    return {
      nextz: entries.flatMap(([, reminder]) => {
        const kind = ReminderType?.of(reminder)
        const followed = getReminderTrackzFn?.(reminder) ?? trackz
        return (
          (kind?.trackGroupKey === this.key && kind.toSummarySectionNext?.(reminder, followed, nowDt, ui, options)) ||
          []
        )
      }),
    }
  }
}
