/*
 * Stores the parent's yes or no about postpartum tracking in their own profile, then lets the
 * onboarding continue with the same answer. Both steps run as one submission, whose state is
 * spread into the question.
 */
import { named } from '~/client/log'
import { useRootModel } from '~/component/model'
import { UserSelfHelper, useOnboarding } from '~/onboard/postAuth'
import { useLogOutOnBack } from '~/router/logOut'
import { Question } from './Question'
import { useSubmit } from './useSubmit'

const log = named('onboard/screen/createSelf')

/** Whether the parent also wants to record their own recovery. */
export function CreateSelfScreen() {
  useLogOutOnBack()
  const user = useRootModel()?.user()
  const { finishCreateSelf } = useOnboarding()
  const [state, submit] = useSubmit((error) => log.warn('failed to update self profile', error))
  const answer = (isTracking: boolean) => () =>
    submit(async () => {
      // Without a user the submission ends quietly, and the question isn't counted as answered.
      if (!user) return
      // Goes first on purpose: if it throws, finishCreateSelf isn't reached, so the flow doesn't
      // advance past an answer that wasn't stored.
      await new UserSelfHelper(user).setPostPartumTracking(isTracking)
      await finishCreateSelf(isTracking)
    })
  return (
    <Question
      {...state}
      answers={[
        { label: 'Yes', onPress: answer(true), tagClick: 'confirm_createSelf', testID: 'create' },
        { label: 'No', onPress: answer(false), tagClick: 'skip_createSelf', testID: 'skip' },
      ]}
      icon="health"
      title="Do you want to track postpartum health for yourself?"
    />
  )
}
