/*
 * Shows the form for a pregnancy: name, sex and due date, and for a stored one also the tracking
 * switch, the history and the removal button. The screen waits for the profiles, looks up the
 * pregnancy by the route's key and mounts the form, with FamilyPregnancySupport behind it for
 * saving. Removal is confirmed on a separate sheet, reached through `PregnancyActionRegistry`.
 */
import {
  CheckboxEditor,
  DateEditor,
  type FormScreenProps,
  type NavigationOptions,
  SegmentedEditor,
  useFormFields,
  useFormHeader,
  withFormScreen,
} from '~/component'
import { Loaded, useChildzIncludeDisabled } from '~/component/model'
import { inScreen } from '~/kit/inScreen'
import { Rows } from '~/kit/sheet'
import { genderChoices } from '~/model/childType'
import type { ScreenProps } from '~/navigation'
import { Screen } from '~/ui/Screen'
import * as format from '~/util/format'
import { BodyText, NotFound } from '../kit'
import { PregnancyActionRegistry } from './actionRegistry'
import { FamilyPregnancySupport, type PregnancyForm } from './FamilyPregnancySupport'
import { NameEditor } from './NameEditor'
import type { ProfileExtra, ProfileProps } from './ProfileSupport'
import { StopTrackingButton } from './StopTrackingButton'
import { FamilyChildHistorySection } from './sections'

type RouteProps = ScreenProps<'/account/family/pregnancy'>

/** Adds a pregnancy, or edits one. It lives in the user's own family, which no other caregiver sees. */
export function FamilyPregnancyScreen({ navigation, route }: RouteProps) {
  const childKey = route.params?.childKey
  // Disabled profiles are needed here: a pregnancy that is no longer tracked is stored as
  // disabled, and it must still open so that tracking can be switched on again.
  const profiles = useChildzIncludeDisabled()
  const { rootModel } = profiles
  return (
    <Loaded frame={inScreen} of={[profiles]}>
      {({ childz }) => {
        const profile = childz.find(({ childTypeKey, key }) => key === childKey && childTypeKey === 'PREGNANCY')
        // Only a key that finds nothing is an error. No key at all means a new pregnancy, and the
        // form is mounted without a profile.
        if (childKey && !profile) return <NotFound>This profile is not part of your account</NotFound>
        return rootModel && <Form key={childKey} navigation={navigation} profile={profile} rootModel={rootModel} />
      }}
    </Loaded>
  )
}
// The params may be absent altogether, which reads as adding. A title given by the route wins over
// both defaults.
FamilyPregnancyScreen.navigationOptions = ({ route: { params } }: RouteProps): NavigationOptions => ({
  gestureEnabled: false,
  title: params?.title ?? (params?.childKey ? 'Pregnancy' : 'Add Pregnancy'),
})

type Props = FormScreenProps<PregnancyForm, ProfileExtra> & ProfileProps

const Form = withFormScreen<PregnancyForm, ProfileExtra, Props>(Fields, (props) => new FamilyPregnancySupport(props))

/**
 * The history follows the switch as it stands in the form, so it disappears as soon as tracking is
 * turned off, before any Save. A new pregnancy has no switch and is saved as tracked.
 */
function Fields(props: Props) {
  const { form, profile } = props
  useFormHeader(props)
  const { errors, field } = useFormFields(props)
  return (
    <Screen formError={errors} keyboardAvoiding>
      <Rows>
        <NameEditor {...field('name')} label="First Name (optional)" />
        <SegmentedEditor {...field('genderKey')} data={genderChoices} label="Sex" />
        <DateEditor {...field('dueDate')} formatter={format.birthDate} label="Due Date" mayLieAhead />
        {profile && <CheckboxEditor {...field('trackPregnancy')} label="Track Pregnancy" />}
      </Rows>
      <BodyText size={13} style={{ marginBottom: 0 }}>
        Pregnancy tracking only visible to you. Other caregivers cannot view what you record.
      </BodyText>
      {profile && form.trackPregnancy && <FamilyChildHistorySection profile={profile} tagBase="pregnancy" />}
      {profile && <StopTrackingButton form={props} registry={PregnancyActionRegistry} />}
    </Screen>
  )
}
