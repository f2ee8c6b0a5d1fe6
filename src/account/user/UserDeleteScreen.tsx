/*
 * Has the user tick every consequence, enter the password and then delete the account. The screen
 * loads the list once and shows the form when both list and user are there. Ticks and password
 * live together in one DeleteForm, which goes to deleteAccount along with the list. That function
 * does the checking, so the button stays enabled while something is unticked, and a refusal comes
 * back as an error map that is shown at the password field.
 */
import { useState } from 'react'
import * as cloudfn from '~/client/cloudfn'
import { Button, HeaderButton, handlingFormError, translateFormError, useFormFields } from '~/component'
import { Loaded, useOnce, useRootModel } from '~/component/model'
import type { NavigationOptions } from '~/component/nav/wrapNavigationOptions'
import { setWith } from '~/kit/sheet'
import type { UserModel } from '~/model/userModel/UserModel'
import { useNavigation } from '~/navigation'
import { autofill, passwordField } from '~/onboard/signIn/fields'
import { platform } from '~/platform'
import { ActivityIndicator, View } from '~/platform/ui'
import { AuthHelper } from '~/session/auth'
import { Row } from '~/ui/Row'
import { Screen } from '~/ui/Screen'
import { plat, useUi } from '~/ui/uiConfig'
import type { FormErrorMap } from '~/util/formError'
import { BodyText, TextEditor } from '../kit'
import { ConsequenceRow } from './ConsequenceRow'
import { type Consequence, type DeleteForm, deleteAccount, loadConsequencez } from './deletion'

export function UserDeleteScreen() {
  // The user can be absent, so the form below is drawn only when there is one.
  const user = useRootModel()?.user()
  const list = useOnce('consequencez', user, loadConsequencez)
  return (
    <Screen formError={list.error && translateFormError({ form: 'unknown' })} keyboardAvoiding>
      <Loaded of={[list]}>{({ consequencez }) => user && <Form consequencez={consequencez} user={user} />}</Loaded>
    </Screen>
  )
}
// plat chooses by platform: one side gets its own Cancel button, the other passes nothing and
// keeps the header's default.
UserDeleteScreen.navigationOptions = (): NavigationOptions => ({
  title: 'Delete Account',
  ...plat({ headerLeft: () => <Cancel /> }, {}),
})

/**
 * A component of its own because it needs hooks, which can't be called in the plain
 * navigationOptions function.
 */
function Cancel() {
  const navigation = useNavigation()
  const color = useUi().color.kuviBlueWhite
  return <HeaderButton label="Cancel" onPress={() => navigation.goBack()} style={{ color }} />
}

/**
 * The list shown here is the same one that deleteAccount checks the ticks against, so what is
 * confirmed is exactly what was on the screen.
 */
function Form({ consequencez, user }: { consequencez: Consequence[]; user: UserModel }) {
  const { charcoal20, redError } = useUi().color
  // A null confirm means that nothing was ticked yet: each row reads it as false, and
  // deleteAccount finds every key missing.
  const [form, setForm] = useState<DeleteForm>({ confirm: null, password: '' })
  const [formError, setFormError] = useState<FormErrorMap | null>(null)
  const [submitting, setSubmitting] = useState(false)
  const { closeField, errors, field, pick } = useFormFields(
    { form, formError, onChangeForm: setForm },
    { debounced: true, tagBase: 'deleteUser' },
  )

  // after a success it stays submitting: the end of the session takes the screen away
  const handleDeleteAccount = () => {
    closeField()
    // An error from the last attempt would otherwise stay on show while the new one runs.
    setFormError(null)
    // Disables the button and the password field and shows the spinner, so a second press can't
    // start another deletion.
    setSubmitting(true)
    return handlingFormError(
      () => deleteAccount(form, consequencez, user, new AuthHelper(cloudfn, platform.prefs)),
      (error) => {
        // A failure unlocks the form again. Ticks and password are left as they were, so the user
        // corrects just what was wrong.
        setFormError(error)
        setSubmitting(false)
      },
    )
  }
  return (
    <>
      <BodyText color="redError" style={{ fontWeight: 'bold', marginTop: 24 }}>
        Once deleted, your account and data cannot be recovered. Please confirm all of the following actions:
      </BodyText>
      {consequencez.map((consequence) => (
        <ConsequenceRow
          consequence={consequence}
          key={consequence.key}
          onChange={(on) => pick('confirm', { confirm: setWith(form.confirm, consequence.key, on) })}
          value={form.confirm?.has(consequence.key) === true}
        />
      ))}
      <TextEditor label="Account Email" style={{ marginTop: 16 }} tagSecret value={user.email} />
      <TextEditor
        {...passwordField}
        {...autofill('current-password')}
        {...field('password')}
        editable={!submitting}
        error={errors.password ?? errors.form}
        label="Password"
        onSubmitEditing={closeField}
        trailingSep
      />
      <Row gap={12} style={{ justifyContent: 'center', marginTop: 24 }}>
        <View style={side} />
        <Button
          disabled={submitting}
          label="Delete Account"
          onPress={handleDeleteAccount}
          style={{ backgroundColor: redError, borderRadius: 22, touchColor: charcoal20 }}
          testID="deleteAccount"
        />
        <View style={side}>{submitting && <ActivityIndicator accessibilityLabel="Deleting" color={redError} />}</View>
      </Row>
    </>
  )
}

/**
 * The empty box on the left is as wide as the spinner's on the right, which keeps the button
 * centred and stops it from moving when the spinner appears.
 */
const side = { width: 20 } as const
