/*
 * Confirms the choice about pregnancy tracking and, where wanted, creates the expected baby before
 * the onboarding goes on. Which question appears depends on shouldTrackPregnancy from the
 * onboarding's state. Every answer runs through confirm, which creates the baby first and records
 * the answer second, so a failed creation doesn't advance the flow.
 */
import { error as logError } from '~/client/log'
import { useRootModel } from '~/component/model'
import type { UserModel } from '~/model/userModel/UserModel'
import { type ChildData, useOnboarding } from '~/onboard/postAuth'
import { useLogOutOnBack } from '~/router/logOut'
import { Question } from './Question'
import { useSubmit } from './useSubmit'

/** Whether the baby's own activities are set up before the birth. Without a pregnancy to track there is nothing else to set up. */
export function PregnancyConfirmScreen() {
  useLogOutOnBack()
  const user = useRootModel()?.user()
  const { setTrackPregnancyConfirmed, state } = useOnboarding()
  const { childData, shouldTrackPregnancy } = state
  const [submitState, submit] = useSubmit((error) => logError('setTrackPregnancyConfirmed', error))
  // A yes is recorded as true, a no as null and not as false.
  const confirm = (withBaby: boolean) => () =>
    submit(async () => {
      // Without a user or the child's data the submission ends without recording an answer.
      if (!user || !childData) return
      if (withBaby) await createExpectedBaby(user, childData)
      await setTrackPregnancyConfirmed({ shouldFamilyTrack: withBaby || null })
    })

  if (shouldTrackPregnancy)
    return (
      <Question
        {...submitState}
        answers={[
          {
            label: 'Yes, set up baby activities',
            onPress: confirm(true),
            tagClick: 'set_trackPregnancyConfirmedWithBaby',
            testID: 'confirmed',
          },
          {
            label: 'Not now',
            onPress: confirm(false),
            tagClick: 'set_trackPregnancyConfirmedWithoutBaby',
            testID: 'confirmed',
          },
        ]}
        icon="baby"
        info="Do you want to set up baby tracking activities now? This includes tracking feedings, diaper changes, sleep patterns and more."
        title="Great! You’ve chosen to track your pregnancy."
      />
    )
  // The only answer here passes true, so skipping pregnancy tracking leads to the baby being
  // created.
  return (
    <Question
      {...submitState}
      answers={[
        { label: 'Continue', onPress: confirm(true), tagClick: 'set_trackPregnancyConfirmed', testID: 'confirmed' },
      ]}
      icon="baby"
      info="Next we'll set up baby tracking."
      title="Ok we'll skip pregnancy tracking."
    />
  )
}

/** In the family that was made for it, unless an earlier attempt has already done so. */
async function createExpectedBaby(user: UserModel, childData: ChildData): Promise<void> {
  const familyKey = await user.getDefaultFamilyKey()
  // This makes a second attempt harmless: if the baby was created but a later step failed, no
  // second one is added. The hint below isn't set on this path either.
  if (!familyKey || (await user.hasChildz())) return
  const family = await user.awaitFamily(familyKey)
  await family.createChild(childData)
  // Creating goes through the family, while this list belongs to the user. Waiting for it means
  // that the child is visible there before the hint is stored and the answer recorded.
  await user.childz().awaitValue((childz) => childz.length > 0)
  await user.localConfig().setItemz({ showBabyTrackingHint: true })
}
