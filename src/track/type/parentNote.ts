import type { Track, TrackTypeKey } from '~/commons/types'
import type { TrackEditorRoute } from '~/navigation/params'
import { layers } from '~/static'
import type { ColorKey } from '~/ui/palette'
import type { Ui } from '~/ui/uiConfig'
import { dtToday } from '~/util/format'
import type { TrackTypeBase } from '../trackTypeBase'
import type { DetailOptions, DetailRecord, TrackTypeProps } from '../types'

const LINES = 4

/** A journal entry. Those of a pregnancy derive from this class, with a key of their own. */
export function toParentNoteTrackTypeItem({ PerChild, TrackTypeItem }: TrackTypeBase) {
  return class ParentNoteTrackTypeItem extends PerChild(TrackTypeItem) {
    override label = 'Journal'
    override labelHistory = 'Journal Entries'
    override readonly colorKey: ColorKey = 'dustyRose'
    override readonly colorIconBg = 'dustyRoseIcon'
    override readonly nav: TrackEditorRoute = '/parent/activity/note'
    override historyTimelineMinSmall = true
    /** Journals have a list of their own. */
    override includeInHistoryNoteList = false
    override icons = layers('section/sectionicon_parentnote')

    constructor(key: TrackTypeKey = 'PARENT_NOTE', props: TrackTypeProps = { childTypeKey: 'PARENT' }) {
      super(key, props)
    }

    override toDetailBase(track: Track, nowDt: Date, ui: Ui, options?: DetailOptions): DetailRecord {
      return { ...super.toDetailBase(track, nowDt, ui, options), noteNumberOfLines: LINES }
    }

    override toHistoryDetail(track: Track, nowDt: Date, ui: Ui, options?: DetailOptions): DetailRecord {
      return {
        ...this.toDetail(track, nowDt, ui, options),
        getImageProps: undefined,
        label: undefined,
        noteHint: false,
      }
    }

    override toSectionDetail(track: Track, nowDt: Date, ui: Ui, options?: DetailOptions): DetailRecord {
      return {
        ...this.toDetailBase(track, nowDt, ui, options),
        detail: dtToday(track.beginDt, nowDt, { ...ui, hideTimeBeforeWeek: true }),
        detailItemz: undefined,
        extra: track.note,
        extraNumberOfLines: LINES,
        label: undefined,
      }
    }
  }
}
