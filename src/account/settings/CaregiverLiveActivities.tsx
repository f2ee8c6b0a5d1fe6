/*
 * Shows a checkbox for each baby that decides whether timers started by others appear as live
 * activities for this user. The babies come from the list of children, and the choices from the
 * user's configuration in each family. A press writes to that configuration, and the box follows
 * what is stored there.
 */
import { Fragment } from 'react'
import { named } from '~/client/log'
import { CheckboxEditor } from '~/component'
import { useChildz, useFamilyUserConfigz, useRootModel } from '~/component/model'
import type { ListedChild } from '~/model/childType'
import { useNow, View } from '~/platform/ui'
import { Sep } from '~/ui/Sep'
import { useUi } from '~/ui/uiConfig'
import { age } from '~/util/format'
import { Row } from '../kit'
import { withSentence } from './withSentence'

const log = named('account/CommunicationPreferencesScreen')

/** For each baby, whether a timer that somebody else starts shows on this user's lock screen. */
export function CaregiverLiveActivities() {
  const { whiteSurface } = useUi().color
  const user = useRootModel()?.user()
  const nowDt = useNow()
  const { familyUserConfigz } = useFamilyUserConfigz()
  // Pregnancies and the user's own profile are left out. While the list is loading, or without a
  // baby, the whole block is absent, heading included.
  const babyz = useChildz().childz?.filter(({ childTypeKey }) => childTypeKey === 'CHILD')
  if (!babyz?.length) return null

  // What is stored is the refusal, so a missing configuration, family or baby reads as on. Only an
  // explicit true turns it off.
  const isOn = ({ familyKey, key }: ListedChild) =>
    familyUserConfigz?.[familyKey]?.liveActivities?.optOut?.[key] !== true
  // Turns the switch round for storage: on is stored as optOut false. Without a user, nothing
  // happens; a failed write is only logged.
  const change = ({ familyKey, key }: ListedChild, on: boolean) =>
    user
      ?.family(familyKey)
      ?.familyUserConfig()
      .updateChildLiveActivityPreferences({ optOut: !on }, key)
      .catch((error) => log.error('Failed to update child live activity prefs', error))
  // A line separates families, not babies: for families A, A, B there is one, before the third.
  // This needs babies of one family to stand next to each other in the list.
  return (
    <View style={{ backgroundColor: whiteSurface }}>
      <Row {...withSentence('Get live activities when caregivers start a timer.')} label="Caregiver live activities" />
      {babyz.map((baby, index) => (
        <Fragment key={`${baby.familyKey}/${baby.key}`}>
          {index > 0 && babyz[index - 1]?.familyKey !== baby.familyKey && <Sep style={inset} />}
          <CheckboxEditor
            indent={8}
            info={age(baby.birthDate, nowDt, { birthText: 'Just Born' })}
            label={baby.name || 'Child'}
            onChange={(on) => change(baby, on)}
            tagClick="live_activities_preferences_child"
            value={isOn(baby)}
          />
        </Fragment>
      ))}
      <Sep />
    </View>
  )
}

const inset = { marginHorizontal: 16, width: 'auto' } as const
