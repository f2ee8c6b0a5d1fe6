import { error as logError } from '~/client/log'
import { useRootModel } from '~/component/model'
import { UserSelfHelper, useOnboarding } from '~/onboard/postAuth'
import { useLogOutOnBack } from '~/router/logOut'
import { Question } from './Question'
import { useSubmit } from './useSubmit'

/** Asked when the baby is still expected. */
export function PregnancyPromptScreen() {
  useLogOutOnBack()
  const user = useRootModel()?.user()
  const { setTrackPregnancy, state } = useOnboarding()
  const { childData } = state
  const [submitState, submit] = useSubmit((error) => logError('updatedSelf failed', error))
  const answer = (isTracking: boolean) => () =>
    submit(async () => {
      if (!user || !childData) return
      const self = new UserSelfHelper(user)
      await self.setPregnancyTracking(isTracking, childData)
      // one of the user's own profiles at a time
      if (isTracking) await self.setPostPartumTracking(false)
      // the app opens on the pregnancy, even when the baby's profile is set up as well
      if (isTracking) await user.localConfig().setItemz({ childTypeKey: 'PREGNANCY' })
      await setTrackPregnancy(isTracking)
    })
  return (
    <Question
      {...submitState}
      answers={[
        { label: 'Yes', onPress: answer(true), tagClick: 'set_trackPregnancyYes', testID: 'yes' },
        { label: 'No', onPress: answer(false), tagClick: 'set_trackPregnancyNo', testID: 'no' },
      ]}
      icon="health"
      info="You can log your medical appointments, monitor health metrics, manage medication, record symptoms, track your mood, and keep a journal."
      title="Do you want to track your pregnancy?"
    />
  )
}
