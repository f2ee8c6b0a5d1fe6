/** The models of one family and of one profile, each as a hook. They need the properties that name it. */

import type { TrackTypeKey } from '~/commons/types'
import type { ListedChild } from '~/model/childType'
import type { ChildModel } from '~/model/familyModel/childModel/ChildModel'
import type { FamilyModel } from '~/model/familyModel/FamilyModel'
import { summaryMinDt } from '~/model/familyModel/read/summaryMinDt'
import type { RootModel } from '~/model/rootModel/RootModel'
import type { TrackTypePairs } from '~/model/userConfigTrack'
import type { LocalConfig } from '~/model/userModel/UserModel'
import type { ModelEmitter } from '~/model/util/observable'
import { isEqualDt, isSameDay, MINUTE } from '~/util/date'
import type { Maybe } from '~/util/maybe'
import { isEqual } from '~/util/value'
import { type HandlerTable, modelHook, type None } from './modelHook'
import { getNightBeginEnd } from './nightBeginEnd'

interface FamilyProps {
  familyKey?: Maybe<string>
}
/** Whether another model is needed although the family and the profile stay. */
type Changed<Props> = (next: Props, prev: Props) => boolean

function ofFamily<const Name extends string, M extends ModelEmitter<unknown>, Props extends object = None, H = None>(
  name: Name,
  pick: (family: FamilyModel, props: Props) => M | null | undefined,
  { changed, handlers }: { changed?: Changed<Props>; handlers?: H & HandlerTable<M> } = {},
) {
  const getModel = (props: FamilyProps & Props, rootModel: RootModel) => {
    const family = props.familyKey ? rootModel.user().family(props.familyKey) : undefined
    return family && pick(family, props)
  }
  const refetch = (next: FamilyProps & Props, prev: FamilyProps & Props) =>
    next.familyKey !== prev.familyKey || !!changed?.(next, prev)
  return modelHook<Name, FamilyProps & Props, M, H>(name, getModel, { handlers, refetch })
}

export const useFamilyChildz = ofFamily('familyChildz', (family) => family.familyChildz())
export const useFamilyInvitez = ofFamily('familyInvitez', (family) => family.familyInvitez())
export const useFamilyOwnerUserKey = ofFamily('familyOwnerUserKey', (family) => family.familyOwnerUserKey())
export const useFamilyUserz = ofFamily('familyUserz', (family) => family.familyUserz())
export const useFamilyUserConfig = ofFamily('familyUserConfig', (family) => family.familyUserConfig(), {
  handlers: {
    updateChildTrackTypeConfig_familyUserConfig: (model, config: TrackTypePairs, childKey: string) =>
      model.updateChildTrackTypeConfig(config, childKey),
    onUpdateTrackTypeConfig_familyUserConfig: (model, config: TrackTypePairs) => model.updateTrackTypeConfig(config),
  },
})
export const useFamilyTrackInfo = ofFamily('trackInfo', (family) => family.trackInfo())
export const useLastContact = ofFamily('lastContact', (family) => family.lastContact)
export const useTrackHistoryLimit = ofFamily('trackHistoryLimit', (family) => family.trackHistoryLimit())
interface PhotoProps {
  photo?: Maybe<{ uri?: Maybe<string> }>
}
export const usePhotoInfo = ofFamily(
  'photoInfo',
  (family, { photo }: PhotoProps) => (photo?.uri ? family.photo(photo.uri) : null),
  { changed: (next, prev) => next.photo?.uri !== prev.photo?.uri },
)

function ofChild<const Name extends string, M extends ModelEmitter<unknown>, Props extends object = None>(
  name: Name,
  pick: (child: ChildModel, props: Props) => M | null | undefined,
  changed?: Changed<Props>,
) {
  type All = Props & { childKey?: Maybe<string> }
  return ofFamily<Name, M, All>(
    name,
    (family, props) => (props.childKey ? pick(family.child(props.childKey), props) : null),
    { changed: (next, prev) => next.childKey !== prev.childKey || !!changed?.(next, prev) },
  )
}

interface TrackProps {
  trackKey?: Maybe<string>
}
export const useTrack = ofChild(
  'track',
  (child, { trackKey }: TrackProps) => (trackKey ? child.track(trackKey) : null),
  (next, prev) => next.trackKey !== prev.trackKey,
)

interface NeighbourProps extends TrackProps {
  trackTypeKey: TrackTypeKey
}
export const useNextPrevTrack = ofChild(
  'nextPrevTrack',
  (child, { trackKey, trackTypeKey }: NeighbourProps) =>
    (trackKey ? child.track(trackKey) : child).nextPrevTrack(trackTypeKey),
  (next, prev) => next.trackKey !== prev.trackKey,
)

export const useRecentFeedBottleVolumez = ofChild('recentFeedBottleVolumez', (child) => child.recentFeedBottleVolumez())

interface TypeProps {
  trackTypeKey?: Maybe<TrackTypeKey | readonly TrackTypeKey[]>
}
export const useTrackHistoryByType = ofChild(
  'trackHistoryByType',
  (child, { trackTypeKey }: TypeProps) => (trackTypeKey ? child.trackHistoryByType(trackTypeKey) : null),
  (next, prev) => !isEqual(next.trackTypeKey, prev.trackTypeKey),
)

interface DateProps {
  date?: Maybe<Date>
}
const otherDate = (next: DateProps, prev: DateProps) => !isEqualDt(next.date, prev.date)
export const useTrackHistoryChunk = ofChild(
  'trackHistoryChunk',
  (child, { date }: DateProps) => (date ? child.trackHistoryChunkForDate(date) : null),
  otherDate,
)
export const useTrackzChunk = ofChild(
  'trackzChunk',
  (child, { date }: DateProps) => (date ? child.trackzChunkForDate(date) : null),
  otherDate,
)

export const useTrackHistoryGrow = ofChild('trackHistoryGrow', (child) => child.trackHistoryGrow())
export const useTrackHistoryNotez = ofChild('trackHistoryNotez', (child) => child.trackHistoryNotez())
export const useTrackHistoryPhotoz = ofChild('trackHistoryPhotoz', (child) => child.trackHistoryPhotoz())

export const useTrackPregnancyWeek = ofChild(
  'trackPregnancyWeek',
  (child, { dueDate, weekNum }: { dueDate: Date; weekNum: number }) => child.trackPregnancyWeek(dueDate, weekNum),
  (next, prev) => next.weekNum !== prev.weekNum || !isEqualDt(next.dueDate, prev.dueDate),
)
export const useTrackPregnancyWeekActivity = ofChild(
  'trackPregnancyWeekActivity',
  (child, { dueDate }: { dueDate: Date }) => child.trackPregnancyWeekActivity(dueDate),
  (next, prev) => !isEqualDt(next.dueDate, prev.dueDate),
)

interface NowProps {
  nowDt?: Maybe<Date>
}
export const useTrackTrend = ofChild(
  'trackTrend',
  (child, { nowDt }: NowProps) => (nowDt ? child.trackTrend(nowDt) : null),
  (next, prev) => !next.nowDt || !prev.nowDt || !isSameDay(next.nowDt, prev.nowDt),
)

interface SummaryProps extends NowProps {
  childKey?: Maybe<string>
  childz?: Maybe<readonly ListedChild[]>
  localConfig?: Maybe<LocalConfig>
}
export const useTrackSummary = ofChild(
  'trackSummary',
  (child, props: SummaryProps) => (props.nowDt ? child.trackSummary(props.nowDt, getNightBeginEnd(props)) : null),
  isOtherSummary,
)

/** The clock ticks each minute; the summary begins anew three times a day. A longer jump is an app that slept. */
export function isOtherSummary(next: SummaryProps, prev: SummaryProps): boolean {
  const begin = (props: SummaryProps) => summaryMinDt(props.nowDt, getNightBeginEnd(props)).getTime()
  const minute = ({ nowDt }: SummaryProps) => Math.trunc(Number(nowDt ?? 0) / MINUTE)
  return begin(next) !== begin(prev) || Math.abs(minute(next) - minute(prev)) > 1
}
