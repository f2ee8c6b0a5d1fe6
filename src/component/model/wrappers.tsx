/** The hooks of this room as wrappers. Each hook reads the properties that come from outside, also from wrappers further out. */

import type { ComponentType } from 'react'
import type { ListedChild } from '~/model/childType'
import type { RootModel } from '~/model/rootModel/RootModel'
import { ModelStatus } from '~/model/util/observable'
import type { PermissionState } from '~/native/notification'
import type { Navigation } from '~/navigation'
import { assignStatic, wrapperOf } from '~/platform/ui'
import type { Maybe } from '~/util/maybe'
import { ChildKeyProvider, useActivityScreenType, useChildKeyContext } from './childKey'
import * as family from './familyModelz'
import { allProps, modelWrapper, type PropNames } from './modelWrapper'
import { useNotificationPermissionRequest } from './notificationPermission'
import { useRootModel } from './rootModel'
import { usePauseOnBlur } from './usePauseOnBlur'
import * as user from './userModelz'

export const withChildAvatarz = modelWrapper(user.useChildAvatarz, 'childAvatarz')
export const withChildz = modelWrapper(user.useChildz, 'childz')
/**
 * Passes its list as `childz`, the same property as `withChildz`, so a component takes one or the
 * other. `withChildKey` can read either.
 */
export const withChildzIncludeDisabled = modelWrapper(user.useChildzIncludeDisabled, 'childz')
export const withChildzLastTrackz = modelWrapper(user.useChildzLastTrackz, 'childzLastTrackz')
export const withChildzTrackSummaryDayz = modelWrapper(user.useChildzTrackSummaryDayz, 'childzTrackSummaryDayz')
export const withDeletedChildz = modelWrapper(user.useDeletedChildz, 'deletedChildz')
/**
 * Renames the hook's `acceptInvite` to `onAcceptFamilyInvite` and leaves the old name out;
 * everything else passes unchanged. The function still takes the family's key.
 */
export const withFamilyInvitezSelf = modelWrapper(() => {
  const { acceptInvite: onAcceptFamilyInvite, ...invitez } = user.useFamilyInvitezSelf()
  return { ...invitez, onAcceptFamilyInvite }
}, 'familyInvitezSelf')
export const withFamilyKeyz = modelWrapper(user.useFamilyKeyz, 'familyKeyz')
export const withFamilySelfKey = modelWrapper(user.useFamilySelfKey, 'familySelfKey')
export const withFamilyUserConfigz = modelWrapper(user.useFamilyUserConfigz, 'familyUserConfigz')
export const withNotificationConfig = modelWrapper(user.useNotificationConfig, 'notificationConfig')
export const withRateAppConfig = modelWrapper(user.useRateAppConfig, 'rateAppConfig')
export const withReminderz = modelWrapper(user.useReminderz, 'reminderz')
export const withUserSelf = modelWrapper(user.useUserSelf, 'userSelf')

export const withLocalActivityConfig = modelWrapper(user.useLocalActivityConfig, 'localActivityConfig')
export const withLocalConfig = modelWrapper(user.useLocalConfig, 'localConfig')
export const withLocalHistoryConfig = modelWrapper(user.useLocalHistoryConfig, 'localHistoryConfig')
export const withLocalPregnancyConfig = modelWrapper(user.useLocalPregnancyConfig, 'localPregnancyConfig')
export const withLocalWatchConfig = modelWrapper(user.useLocalWatchConfig, 'localWatchConfig')

export const withFamilyChildz = modelWrapper(family.useFamilyChildz, 'familyChildz')
export const withFamilyInvitez = modelWrapper(family.useFamilyInvitez, 'familyInvitez')
export const withFamilyOwnerUserKey = modelWrapper(family.useFamilyOwnerUserKey, 'familyOwnerUserKey')
export const withFamilyUserz = modelWrapper(family.useFamilyUserz, 'familyUserz')
export const withFamilyUserConfig = modelWrapper(family.useFamilyUserConfig, 'familyUserConfig')
export const withPhotoInfo = modelWrapper(family.usePhotoInfo, 'photoInfo')

export const withTrack = modelWrapper(family.useTrack, 'track')
/**
 * `allProps` gives a pair of names in place of one, so that the status can be passed beside the
 * value.
 */
export const withTrackHistoryByType = modelWrapper(family.useTrackHistoryByType, allProps('trackHistoryByType'))
export const withTrackHistoryChunk = modelWrapper(family.useTrackHistoryChunk, allProps('trackHistoryChunk'))
export const withTrackHistoryGrow = modelWrapper(family.useTrackHistoryGrow, allProps('trackHistoryGrow'))
export const withTrackHistoryNotez = modelWrapper(family.useTrackHistoryNotez, 'trackHistoryNotez')
export const withTrackHistoryPhotoz = modelWrapper(family.useTrackHistoryPhotoz, 'trackHistoryPhotoz')
export const withTrackSummary = modelWrapper(family.useTrackSummary, allProps('trackSummary'))
export const withTrackTrend = modelWrapper(family.useTrackTrend, allProps('trackTrend'))
export const withTrackzChunk = modelWrapper(family.useTrackzChunk, allProps('trackzChunk'))

/** Passes the open root model, or null. */
export const withRootModel = wrapperOf(() => ({ rootModel: useRootModel() }))

/**
 * A component without `navigation` gets false, since the hook then takes it for focused.
 */
export const withPauseOnBlur = wrapperOf(({ navigation }: { navigation?: Navigation }) => ({
  pauseOnBlur: usePauseOnBlur(navigation),
}))

/**
 * The list has to come from outside, for instance from `withChildz` wrapped further out. Without
 * it `childKey` still passes, but `familyKey` is undefined.
 */
interface ChildzProps {
  childz?: Maybe<readonly ListedChild[]>
}
/** Passes the selected profile's `childKey` and `familyKey`. */
export function withChildKey<P extends object>(Component: ComponentType<P>) {
  // A component of its own, because it reads the context that `ChildKeyProvider` supplies: the
  // same hook called in `WithChildKey` would look above that provider and miss it.
  const Selected = wrapperOf(({ childz }: ChildzProps) => {
    // With 'b' selected and a list of a in family f1 and b in family f2, `familyKey` is f2. A key
    // that isn't in the list gives undefined.
    const childKey = useChildKeyContext()
    return { childKey, familyKey: childz?.find(({ key }) => key === childKey)?.familyKey }
  })(Component)
  // Both hooks run as part of this component, on each draw, and so read what lies above the
  // provider. The properties go on to `Selected` untouched, `childz` among them.
  const WithChildKey: typeof Selected = (props) => (
    <ChildKeyProvider rootModel={useRootModel()} screenType={useActivityScreenType()}>
      <Selected {...props} />
    </ChildKeyProvider>
  )
  return assignStatic(WithChildKey, Component)
}

/**
 * What may come from outside. A `rootModel` given here goes before the one in the context, and a
 * request function before the hook's own.
 */
interface Asking {
  onRequestNotificationPermission?: () => Promise<void>
  rootModel?: RootModel | null
}
/** Passes the permission under one name, or with its status under two, and `onRequestNotificationPermission`. */
export function withNotificationPermission<
  P extends object,
  Value extends string = 'notificationPermission',
  Status extends string = never,
>(Component: ComponentType<P>, names: Value | Partial<PropNames<Value, Status>> = 'notificationPermission' as Value) {
  // A plain string becomes a pair with only a value, so `status` is undefined and no status is
  // passed.
  const { status, value }: Partial<PropNames> = typeof names === 'string' ? { value: names } : names
  // Spells out the properties whose names are known only to the caller; the object built below has
  // computed keys, hence the cast. With `Status` left at never, its part is empty.
  type Given = Required<Pick<Asking, 'onRequestNotificationPermission'>> & { [K in Value]: PermissionState | null } & {
    [K in Status]: ModelStatus
  }
  return wrapperOf(({ onRequestNotificationPermission: request, rootModel }: Asking) => {
    // Runs even when a request function comes from outside, as the permission is still read here.
    // Such a function doesn't hand its answer to this hook: the permission then changes with the
    // next check, not with the answer.
    const { notificationPermission, onRequestNotificationPermission } = useNotificationPermissionRequest(rootModel)
    // An undefined request function falls back to the hook's own. The status turns to LOADED with
    // the first answer, whether it grants or refuses, and a name that wasn't given adds no
    // property.
    return {
      onRequestNotificationPermission: request ?? onRequestNotificationPermission,
      ...(status && { [status]: notificationPermission ? ModelStatus.LOADED : ModelStatus.LOADING }),
      ...(value && { [value]: notificationPermission }),
    } as Given
  })(Component)
}

/** Also passes `hasNotificationPermission`: null until it is known. */
export const withHasNotificationPermission = <P extends object>(Component: ComponentType<P>) =>
  withNotificationPermission(
    wrapperOf(({ notificationPermission: known }: { notificationPermission: PermissionState | null }) => ({
      hasNotificationPermission: known ? known.alert && known.alarm : null,
    }))(Component),
  )
