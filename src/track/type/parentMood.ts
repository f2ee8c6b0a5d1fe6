import type { Track, TrackForm, TrackTypeKey } from '~/commons/types'
import type { TrackEditorRoute } from '~/navigation/params'
import { layers } from '~/static'
import type { ColorKey } from '~/ui/palette'
import type { Ui } from '~/ui/uiConfig'
import { ParentMoodStrength, ParentMoodType } from '../enum/parentMood'
import { CountByName } from '../shared/countByName'
import { joinComma, joinLine, joinNote } from '../shared/text'
import type { TrackTypeBase } from '../trackTypeBase'
import type { DetailOptions, DetailRecord, TrackTypeProps } from '../types'
import type { WatchFieldSpec, WatchFields } from '../watchSupport'

/** Moods during a pregnancy derive from this class, with a key of their own. */
export function toParentMoodTrackTypeItem({ PerChild, TrackTypeItem, WatchSupport }: TrackTypeBase) {
  const Counted = CountByName(
    PerChild(TrackTypeItem),
    'parentMoodCountByType',
    ({ moodTypeKeyz }) => moodTypeKeyz ?? [],
    (key) => ParentMoodType.byKey[key]?.label ?? key,
  )
  return class ParentMoodTrackTypeItem extends WatchSupport(Counted) {
    readonly ParentMoodType = ParentMoodType
    readonly ParentMoodStrength = ParentMoodStrength
    override label = 'Mood'
    override labelLast = 'Last mood'
    override readonly colorKey: ColorKey = 'softGreen'
    override readonly colorIconBg = 'softGreenIcon'
    override readonly nav: TrackEditorRoute = '/parent/activity/mood'
    override historyTimelineMinSmall = true
    override icons = layers('section/sectionicon_parentmood')

    constructor(key: TrackTypeKey = 'PARENT_MOOD', props: TrackTypeProps = { childTypeKey: 'PARENT' }) {
      super(key, props)
    }

    /** "Sad, Weepy • Moderate" */
    formatDesc({ moodStrengthKeyz, moodTypeKeyz }: TrackForm): string {
      const labels = (
        choices: typeof ParentMoodType | typeof ParentMoodStrength,
        keyz: ReadonlySet<string> | undefined,
      ) => joinComma(...choices.all.map(({ key, label }) => keyz?.has(key) && label))
      return joinLine(labels(ParentMoodType, moodTypeKeyz), labels(ParentMoodStrength, moodStrengthKeyz))
    }

    override toDetail(track: Track, nowDt: Date, ui: Ui, options?: DetailOptions): DetailRecord {
      return { ...super.toDetail(track, nowDt, ui, options), note: joinNote(this.formatDesc(track), track.note) }
    }

    override watchConfig(spec: WatchFieldSpec): WatchFields {
      return { ...super.watchConfig(spec), moodStrengthKeyz: spec.objKeyz, moodTypeKeyz: spec.objKeyz }
    }
  }
}
