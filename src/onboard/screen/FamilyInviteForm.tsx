/*
 * Draws the name and e-mail fields of an invitation with a button to send it or to take it back,
 * inside a frame and with controls that the caller supplies. withFormScreen joins InviteFields,
 * which only draws, with a FamilyInviteSupport built from the same props, which loads, saves and
 * deletes. The support derives isCreate from the presence of an invitation key, and that flag
 * picks between the two modes here.
 */
import type { ComponentProps, ComponentType, ReactNode } from 'react'
import type { FormScreenProps } from '~/component'
import {
  Activity,
  type ButtonProps,
  EmailIav,
  FormStatus,
  type TextEditor,
  useFormFields,
  withFormScreen,
} from '~/component'
import type { RootModel } from '~/model/rootModel/RootModel'
import type { Mailed } from '~/platform'
import { DismissKeyboardIav } from '~/ui/keyboardIav'
import type { ScreenFrameProps } from '~/ui/Screen'
import { useUi } from '~/ui/uiConfig'
import { next } from '../signIn/fields'
import { FamilyInviteSupport, type InviteForm } from './FamilyInviteSupport'

interface Props extends FormScreenProps<InviteForm, { isCreate: boolean }> {
  familyKey: string | null | undefined
  /**
   * Given for an invitation that already exists; leaving it out makes the form create one.
   */
  familyInviteKey?: string
  rootModel: RootModel
  /** Each area of the app has its own frame and controls. */
  ScreenComponent: ComponentType<ScreenFrameProps>
  ButtonComponent: ComponentType<ButtonProps>
  TextEditorComponent: ComponentType<ComponentProps<typeof TextEditor>>
  renderHeader: (given: { isCreate: boolean }) => ReactNode
  tagBase: string
  onComplete?: (invitation: Mailed) => unknown
}

/** Invites another caregiver by e-mail, or shows an invitation that waits for its answer. */
export const FamilyInviteForm = withFormScreen<InviteForm, { isCreate: boolean }, Props>(
  InviteFields,
  (props) => new FamilyInviteSupport(props),
)

function InviteFields({
  ButtonComponent: Button,
  extraData,
  form,
  formError,
  formStatus,
  onChangeForm,
  onDelete,
  onSave,
  renderHeader,
  ScreenComponent: Screen,
  tagBase,
  TextEditorComponent: TextEditor,
}: Props) {
  const { color } = useUi()
  const { errors, field, onEditing, tag } = useFormFields(
    { form, formError, formStatus, onChangeForm },
    { debounced: true, tagBase },
  )
  // Without extra data the form counts as a new invitation.
  const isCreate = extraData?.isCreate ?? true
  const isSubmitting = formStatus.is(FormStatus.SUBMITTING)
  // Editable again after a failure, so that a wrong address can be corrected and sent once more,
  // but locked while a submission runs. Both fields spread this after their own props, so these
  // values win over equal names from fieldOf.
  const common = {
    autoCorrect: false,
    editable: formStatus.is(FormStatus.LOADED) || formStatus.is(FormStatus.FAILED),
    tagSecret: true,
  }
  // An existing invitation can't be changed, so its fields get just the value, the error and the
  // test ID, without the handlers that field supplies for a new one.
  const fieldOf = (name: 'email' | 'name') =>
    isCreate ? field(name) : { error: errors[name], testID: name, value: form[name] }
  const append = (text: string) => onChangeForm((old: InviteForm) => ({ ...old, email: `${old.email ?? ''}${text}` }))

  // The e-mail field finds its accessory bar through EmailIav.nativeID, so the bar passed to the
  // frame and the ID on the field belong together. The name field uses the ID of the keyboard bar
  // instead, and its submit key moves on to the e-mail field only when there is something to fill
  // in.
  return (
    <Screen formError={errors} iav={<EmailIav onAppend={append} />} keyboardAvoiding>
      {renderHeader({ isCreate })}
      <TextEditor
        {...fieldOf('name')}
        {...common}
        autoCapitalize="words"
        inputAccessoryViewID={DismissKeyboardIav.nativeID}
        label="Caregiver First Name"
        onSubmitEditing={() => isCreate && onEditing('email')(true)}
        {...next}
        textContentType="name"
      />
      <TextEditor
        {...fieldOf('email')}
        {...common}
        autoCapitalize="none"
        autoComplete="email"
        inputAccessoryViewID={EmailIav.nativeID}
        keyboardType="email-address"
        label="Caregiver Email"
        returnKeyType="done"
        textContentType="emailAddress"
      />
      {isCreate ? (
        <Button
          disabled={isSubmitting}
          label="Send Email Invitation"
          onPress={() => onSave?.()}
          style={{ marginTop: 16 }}
          tagClick={tag('send')}
          testID="send"
        />
      ) : (
        <Button
          disabled={isSubmitting}
          label="Delete Invitation"
          onPress={() => onDelete()}
          secondary
          style={{ color: color.redError, marginTop: 16 }}
          tagClick={tag('delete')}
          testID="delete"
        />
      )}
      {isSubmitting && <Activity label={formStatus.submit === 'delete' ? 'Deleting…' : 'Sending…'} />}
    </Screen>
  )
}
