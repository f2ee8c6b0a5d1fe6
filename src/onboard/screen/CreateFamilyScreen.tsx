/*
 * Collects a name, a date and the sex for one or more babies and creates the family from them. All
 * rows share one flat form whose keys end in the row's index, such as name0 and birthDate1. Each
 * render validates that form afresh; pressing "Next" keeps a copy of the errors found and submits
 * only if there are none. The submit state then drives the disabled button, the form error and the
 * note about the network.
 */
import { useState } from 'react'
import { error as logError } from '~/client/log'
import { Button, useFormFields } from '~/component'
import { useRootModel } from '~/component/model'
import { genderChoices } from '~/model/childType'
import { useOnboarding } from '~/onboard/postAuth'
import { Text, View } from '~/platform/ui'
import { useLogOutOnBack } from '~/router/logOut'
import { Sep } from '~/ui/Sep'
import { t } from '~/ui/translate'
import { useUi } from '~/ui/uiConfig'
import { birthDate as formatBirthDate } from '~/util/format'
import type { FormErrorMap } from '~/util/formError'
import { range } from '~/util/list'
import { ColumnDateEditor, ColumnHeader, ColumnScreen, ColumnSegmentedEditor, ColumnTextEditor } from '../kit'
import { createFamily, type FamilyForm, validateChildz } from './createFamily'
import { WaitingForNetwork } from './Question'
import { useSubmit } from './useSubmit'

/** The first thing a new user tells: about the baby, born or expected. */
export function CreateFamilyScreen() {
  useLogOutOnBack()
  const { color } = useUi()
  const user = useRootModel()?.user()
  const onboarding = useOnboarding()
  // Doesn't fall below 1, as "Remove" is drawn only for other counts. Removing lowers the count
  // and leaves the form alone: going from 2 to 1 hides the second row but keeps name1, so adding a
  // baby again brings the typed text back.
  const [childCount, setChildCount] = useState(1)
  const [form, onChangeForm] = useState<FamilyForm>({})
  // The errors as of the last press of "Next", which is why an untouched form shows none.
  const [formError, setFormError] = useState<FormErrorMap>({})
  const { field } = useFormFields({ form, onChangeForm }, { debounced: true })
  const [state, submit] = useSubmit((error) => logError('createFamily failed', error))

  // Recomputed with each render, so save and errorOf work on the form as it is now, limited by the
  // current count of rows.
  const { childz, errors } = validateChildz(form, childCount)
  // Copying comes before the check, so that errors show when the submission is refused, and an
  // empty result clears those of an earlier press. Without a user nothing is submitted.
  const save = () => {
    setFormError(errors)
    if (user && Object.keys(errors).length === 0) void submit(() => createFamily(user, childz, onboarding))
  }
  // An error shows only if it was there at the last press and still holds. If name1 fails on
  // "Next", the message goes once the name is valid, and returns if it becomes invalid again
  // before the next press, since formError still has the key.
  const errorOf = (name: 'name' | 'birthDate', index: number) => {
    const key = `${name}${index}`
    // what has been put right since is no error any more
    const code = formError[key] && errors[key]
    // The key is made of the current code and the field's name without the index, so all rows
    // share their texts. A new code from validateChildz needs a text for each field it can occur
    // on.
    return code && t`screen.createFamily.error.${String(code)}_${name}`
  }

  const plain = { color: color.kuviBlueWhite }
  return (
    <ColumnScreen formError={state.formError} keyboardAvoiding>
      <ColumnHeader
        info="Don’t worry, you can always update the baby’s information later."
        title="Tell us about your baby"
      />
      {range(childCount).map((index) => (
        <View key={index}>
          {index > 0 && <Sep style={{ marginVertical: 16 }} />}
          <ColumnTextEditor
            {...field(`name${index}`)}
            autoCapitalize="words"
            autoCorrect={false}
            error={errorOf('name', index)}
            label="Your Baby's First Name"
            returnKeyType="done"
            tagClickEdit="name_createFamily"
            tagSecret
            testID={`name_${index}`}
            textContentType="name"
          />
          <ColumnDateEditor
            {...field(`birthDate${index}`)}
            emptyLabel={null}
            error={errorOf('birthDate', index)}
            formatter={formatBirthDate}
            label="Birthdate or Due Date"
            tagClickEdit="birthday_createFamily"
            testID={`birthDate_${index}`}
          />
          <ColumnSegmentedEditor
            {...field(`genderKey${index}`)}
            data={genderChoices}
            label="Sex"
            testID={`gender_${index}`}
          />
        </View>
      ))}
      {childCount === 1 ? (
        <Button
          onPress={() => setChildCount(2)}
          secondary
          style={[plain, { marginTop: 8 }]}
          tagClick="add_child_createFamily"
          testID="addChild0"
        >
          <Text style={{ fontFamily: 'System', fontWeight: '400' }}>More than one?</Text> Add Another Baby
        </Button>
      ) : (
        <View style={{ flexDirection: 'row', justifyContent: 'center', marginTop: 8 }}>
          <Button
            label="Add a Baby"
            onPress={() => setChildCount(childCount + 1)}
            secondary
            style={plain}
            tagClick="add_more_child_createFamily"
            testID="addChild"
          />
          <Button
            label="Remove"
            onPress={() => setChildCount(childCount - 1)}
            secondary
            style={plain}
            tagClick="delete_child_createFamily"
            testID="removeChild"
          />
        </View>
      )}
      <Button
        disabled={state.isBusy}
        label="Next"
        onPress={save}
        style={{ marginTop: 8 }}
        tagClick="save_createFamily"
        testID="next"
      />
      {state.isWaiting && <WaitingForNetwork />}
    </ColumnScreen>
  )
}
