/*
 * Shows the user's name and, where it applies, a switch for tracking their own postpartum health,
 * along with the avatar, settings and history of that profile. The screen waits for the profiles,
 * the key of the user's own family and the user record before it mounts the form, with
 * FamilyUserSelfFormSupport behind it for saving. What is visible depends on the switch as it
 * stands now and on the profile as it was on opening.
 */
import { useState } from 'react'
import { CheckboxEditor, type FormScreenProps, useFormFields, useFormHeader, withFormScreen } from '~/component'
import { Loaded, useChildzIncludeDisabled, useFamilySelfKey, useUserSelf } from '~/component/model'
import { inScreen } from '~/kit/inScreen'
import { Rows } from '~/kit/sheet'
import { findOwnProfile } from '~/model/userModel/ownProfile'
import type { ScreenProps } from '~/navigation'
import { Screen } from '~/ui/Screen'
import { hasScreenError } from '~/util/formError'
import { BodyText } from '../kit'
import { FamilyUserSelfFormSupport, type UserSelfForm } from './FamilyUserSelfFormSupport'
import { NameEditor } from './NameEditor'
import type { ProfileExtra, ProfileProps } from './ProfileSupport'
import { AvatarSection, FamilyChildHistorySection, FamilyChildSettingsSection } from './sections'

/** The user's name, and whether they record their own recovery. */
export function FamilyUserSelfScreen({ navigation }: ScreenProps<'/account/family/userSelf'>) {
  // Includes disabled profiles, so that one switched off earlier is found again and the form
  // starts with its switch off.
  const profiles = useChildzIncludeDisabled()
  const { rootModel } = profiles
  return (
    <Loaded frame={inScreen} of={[profiles, useFamilySelfKey(), useUserSelf()]}>
      {({ childz, familySelfKey, userSelf }) =>
        rootModel && (
          <Form
            hasBaby={childz.some(({ childTypeKey }) => childTypeKey === 'CHILD')}
            name={userSelf.name}
            navigation={navigation}
            profile={findOwnProfile(childz, familySelfKey)}
            rootModel={rootModel}
          />
        )
      }
    </Loaded>
  )
}

interface Props extends FormScreenProps<UserSelfForm, ProfileExtra>, ProfileProps {
  hasBaby: boolean
  name: string | undefined
}

const Form = withFormScreen<UserSelfForm, ProfileExtra, Props>(Fields, (props) => new FamilyUserSelfFormSupport(props))

function Fields(props: Props) {
  const { form, formError, hasBaby } = props
  useFormHeader(props)
  const { errors, field } = useFormFields(props)
  // as it was on opening: the rows of a profile that Save has just made would jump in while the page slides away,
  // and a switch that vanishes when it is turned off can't be turned on again
  const [{ profile, wasTracking }] = useState({ profile: props.profile, wasTracking: form.trackParent })
  // Offered to a user with a baby, and also to one without who was tracking on opening, so that
  // they can turn it off. With neither, the name is the only row.
  const hasSwitch = hasBaby || wasTracking
  // The profile's sections need the switch on, a baby, and a profile that existed on opening.
  // Someone who turns tracking on for the first time therefore sees the longer text but no
  // sections, while a disabled profile shows them as soon as the switch is on.
  const tracked = form.trackParent && hasBaby ? profile : undefined
  return (
    <Screen formError={errors} keyboardAvoiding>
      {tracked && !hasScreenError(formError) && <AvatarSection profile={tracked} />}
      <Rows>
        <NameEditor {...field('name')} />
        {hasSwitch && <CheckboxEditor {...field('trackParent')} label="Track Postpartum Health" />}
      </Rows>
      {hasSwitch && (
        <BodyText size={13} style={{ marginBottom: 0 }}>
          {form.trackParent &&
            'Switch between postpartum and child tracking by tapping the name at the top of the Activity tab.\n\n'}
          Postpartum health tracking is only visible to you. Other caregivers cannot view what you record.
        </BodyText>
      )}
      {tracked && (
        <>
          <FamilyChildSettingsSection profile={tracked} tagBase="userSelf" />
          <FamilyChildHistorySection profile={tracked} tagBase="userSelf" />
        </>
      )}
    </Screen>
  )
}
