/*
 * Shows the form that adds or edits a baby, and beside it a second page for the night hours. The
 * screen waits for the profiles and the family choice, turns away keys it can't find, then mounts
 * the form, with FamilyChildSupport behind it for saving. Both pages work on the same form fields,
 * so hours picked on the second are saved together with the rest from the first. The screen
 * pager's key decides which page is shown, and the title and header follow it.
 */
import { useCallback, useLayoutEffect } from 'react'
import { type FormScreenProps, type NavigationOptions, useFormFields, useFormHeader, withFormScreen } from '~/component'
import { Loaded, useChildz, useLocalConfig } from '~/component/model'
import { inScreen } from '~/kit/inScreen'
import { useScreenPager } from '~/kit/sheet'
import type { Navigation } from '~/navigation'
import type { RouteParams } from '~/navigation/params'
import { HorizontalPager } from '~/platform/ui'
import { Screen } from '~/ui/Screen'
import { useUi } from '~/ui/uiConfig'
import * as format from '~/util/format'
import { hasScreenError } from '~/util/formError'
import { useFamilyKey } from '../family/useFamilyKey'
import { NotFound, Row } from '../kit'
import { ChildActionRegistry } from './actionRegistry'
import { type BabyForm, toShownNight } from './childForm'
import { FamilyChildForm } from './FamilyChildForm'
import { type FamilyChildProps, FamilyChildSupport } from './FamilyChildSupport'
import { NightHoursPage } from './NightHoursPage'
import type { ProfileExtra } from './ProfileSupport'
import { StopTrackingButton } from './StopTrackingButton'
import { AvatarSection, FamilyChildHistorySection, FamilyChildSettingsSection } from './sections'

/** Of both routes; the one with `basic` shows the fields alone. */
interface RouteProps {
  navigation: Navigation
  route: { params: RouteParams['/account/family/child'] & { basic?: boolean } }
}

/** Adds a baby, or edits one. */
export function FamilyChildScreen({ navigation, route: { params } }: RouteProps) {
  const { basic, childKey, createFirstChild } = params
  const profiles = useChildz()
  const choice = useFamilyKey(params.familyKey)
  const { rootModel } = profiles
  return (
    <Loaded frame={inScreen} of={[profiles, choice]}>
      {({ childz, familyKey, isPrivate }) => {
        // Without a `childKey` nothing is found, and an undefined `profile` means a new baby from
        // here on. The key of another kind of profile, such as a pregnancy, counts as not found.
        const profile = childz.find(({ childTypeKey, key }) => key === childKey && childTypeKey === 'CHILD')
        if (childKey && !profile) return <NotFound>This profile is not part of your account</NotFound>
        if (params.familyKey && !familyKey) return <NotFound>This family is not part of your account</NotFound>
        const given = { basic, createFirstChild, navigation, profile, title: toTitle(params) }
        // A private family's key is held back, so a new baby goes to the user's default family or
        // a new shared one instead. Another `childKey` mounts a fresh form, so edits never carry
        // over from one child to the next.
        return (
          rootModel && (
            <Form {...given} familyKey={isPrivate ? undefined : familyKey} key={childKey} rootModel={rootModel} />
          )
        )
      }}
    </Loaded>
  )
}
// With the swipe back turned off, leaving by the header runs the form's cancel, which asks before
// it drops edits.
FamilyChildScreen.navigationOptions = ({ route }: RouteProps): NavigationOptions => ({
  gestureEnabled: false,
  title: toTitle(route.params),
})

const toTitle = ({ childKey, title }: RouteProps['route']['params']) => title ?? (childKey ? 'Child' : 'Add Child')

interface Props extends FormScreenProps<BabyForm, ProfileExtra>, FamilyChildProps {
  basic?: boolean
  title: string
}

const Form = withFormScreen<BabyForm, ProfileExtra, Props>(Pages, (props) => new FamilyChildSupport(props))

function Pages(props: Props) {
  const { basic, form, formError, profile } = props
  const ui = useUi()
  const fields = useFormFields(props)
  const [isNightShown, showNight] = useNightPage(props)
  // Saving puts the form through the same function, so hours that were shown but never touched are
  // part of what is saved.
  const night = toShownNight(form, useLocalConfig().localConfig)
  // With `basic` this is undefined even for a stored baby, which drops the avatar, settings,
  // history, removal button and night page at once. Save still updates the profile, since the
  // support gets it from the props.
  const stored = basic ? undefined : profile
  return (
    <HorizontalPager index={isNightShown ? 1 : 0}>
      <Screen formError={fields.errors} keyboardAvoiding>
        {stored && !hasScreenError(formError) && <AvatarSection profile={stored} />}
        <FamilyChildForm fields={fields} form={form} />
        {stored && (
          <>
            <FamilyChildSettingsSection profile={stored} tagBase="child">
              <Row
                arrow
                label="Nighttime Hours"
                onPress={() => {
                  fields.closeField()
                  showNight()
                }}
                selectable={false}
                tagClick="night_settings"
                testID="night"
                value={[night.begin, night.end].map((time) => format.timePartial(time ?? {}, ui)).join('\u202f-\u202f')}
              />
            </FamilyChildSettingsSection>
            <FamilyChildHistorySection profile={stored} tagBase="child" />
            <StopTrackingButton form={props} registry={ChildActionRegistry} />
          </>
        )}
      </Screen>
      {stored && <NightHoursPage fields={fields} night={night} />}
    </HorizontalPager>
  )
}

/** Which of the two pages is shown, with its header. From the second, every way back leads to the first. */
function useNightPage({ navigation, onCancel, onSave, title }: Props): [isShown: boolean, show: () => void] {
  const { onChangeScreenPagerKey: setPage, screenPagerKey } = useScreenPager()
  const isShown = screenPagerKey !== null
  const close = useCallback(() => setPage(null), [setPage])
  // On the night page, cancel only returns to the first page: no question is asked, and the picked
  // hours stay in the form.
  useFormHeader({ navigation, onCancel: isShown ? close : onCancel, onSave }, { saveLabel: isShown ? null : 'Save' })
  useLayoutEffect(
    () => navigation.setOptions({ title: isShown ? 'Nighttime Hours' : title }),
    [isShown, navigation, title],
  )
  return [isShown, () => setPage('night')]
}
