import { expect, test } from 'vitest'
import type { ListedChild } from '~/model/childType'
import type { RootModel } from '~/model/rootModel/RootModel'
import { LocalConfigModel } from '~/model/userModel/UserModel'
import { checkPermissions, setPromptedPermissions } from '~/native/notification'
import { installPlatform } from '~/platform'
import { memoryPlatform } from '~/platform/memory'
import { getTargetRoute } from './getTargetRoute'
import { type OnboardingOperations, toOperations } from './onboarding'
import { readPostAuth } from './postAuth'

/** Only what the questions depend on. */
interface Facts {
  childz: Pick<ListedChild, 'familyKey' | 'childTypeKey'>[]
  deletedChildz: object[]
  invitez: object[]
  familySelfKey: string | null
}
let userCount = 0

function newUser(given: Partial<Facts> = {}) {
  const facts: Facts = { childz: [], deletedChildz: [], invitez: [], familySelfKey: null, ...given }
  userCount += 1
  const localConfig = new LocalConfigModel(`user${userCount}`)
  const model = <K extends keyof Facts>(name: K) => ({ get: async () => facts[name] })
  const user = {
    localConfig: () => localConfig,
    childz: () => model('childz'),
    deletedChildz: () => model('deletedChildz'),
    familyInvitezSelf: () => model('invitez'),
    familySelfKey: () => model('familySelfKey'),
  }
  const target = async () => {
    const { childz, deletedChildz, invitez, familySelfKey } = facts
    return getTargetRoute(
      childz,
      deletedChildz,
      invitez,
      familySelfKey,
      await localConfig.get(),
      await checkPermissions(),
    )
  }
  return { facts, localConfig, target, operations: toOperations({ user: () => user } as RootModel) }
}

type Answer = (operations: OnboardingOperations, facts: Facts) => unknown
const createBaby: Answer = (o, facts) => {
  facts.childz.push({ familyKey: 'F', childTypeKey: 'CHILD' })
  return o.finishCreateFamily('F')
}
const expectBaby: Answer = (o) =>
  o.finishCreateFamily('F', { name: 'Bean', birthDate: new Date(2030, 1, 1), genderKey: null })
const notNow: Answer = async (o) => {
  await setPromptedPermissions()
  await o.setNotificationsRequested({ notificationPermissionRequested: false })
}
const trackSelf =
  (on: boolean): Answer =>
  (o, facts) => {
    facts.familySelfKey = 'S'
    return o.finishCreateSelf(on)
  }
const confirmBaby: Answer = (o, facts) => {
  facts.childz.push({ familyKey: 'F', childTypeKey: 'CHILD' })
  return o.setTrackPregnancyConfirmed({ shouldFamilyTrack: true })
}

/** Each step is the question expected and the answer given. */
const path = (name: string, facts: Partial<Facts>, ...steps: [route: string, answer: Answer][]) =>
  test(name, async () => {
    installPlatform(memoryPlatform())
    const { facts: now, localConfig, operations, target } = newUser(facts)
    for (const [route, answer] of steps) {
      expect(await target()).toBe(`/postAuth/family/${route}`)
      expect(await localConfig.getItem('onboardingCompleted')).toBeUndefined()
      await answer(operations, now)
    }
    expect(await target()).toBeNull()
    expect(await localConfig.getItem('onboardingCompleted')).toBe(true)
  })

path(
  'a born baby',
  {},
  ['create', createBaby],
  ['track', (o) => o.finishCreateTracking()],
  ['self/create', trackSelf(true)],
  ['self/track', (o) => o.finishCreateSelfTracking()],
  ['notification', notNow],
  ['invitePrompt', (o) => o.beginFamilyInvite()],
  ['invite', (o) => o.finishFamilyInvite()],
  ['setupComplete', (o) => o.setSetupCompleteAcknowledged()],
)
path(
  'a pregnancy only',
  {},
  ['create', expectBaby],
  ['self/pregnancyPrompt', (o) => o.setTrackPregnancy(true)],
  ['self/pregnancyConfirm', (o) => o.setTrackPregnancyConfirmed({ shouldFamilyTrack: null })],
  ['notification', notNow],
  ['setupComplete', (o) => o.setSetupCompleteAcknowledged()],
)
path(
  'an expected baby without the pregnancy',
  {},
  ['create', expectBaby],
  ['self/pregnancyPrompt', (o) => o.setTrackPregnancy(false)],
  ['self/pregnancyConfirm', confirmBaby],
  ['track', (o) => o.finishCreateTracking()],
  ['self/create', trackSelf(false)],
  ['notification', notNow],
  ['setupComplete', (o) => o.setSetupCompleteAcknowledged()],
)
path(
  'an invited user',
  { invitez: [{}] },
  ['join', (o) => o.continuePostAuth()],
  ['notification', notNow],
  ['setupComplete', (o) => o.setSetupCompleteAcknowledged()],
)
path(
  'an invited user who begins a family',
  { invitez: [{}] },
  ['join', (o) => o.cancelFamilyInviteSelf()],
  ['create', createBaby],
  ['track', (o) => o.finishCreateTracking()],
  ['self/create', trackSelf(false)],
  ['notification', notNow],
  ['invitePrompt', (o) => o.cancelFamilyInvite()],
  ['setupComplete', (o) => o.setSetupCompleteAcknowledged()],
)
path('somebody who has used the app before', { childz: [{ familyKey: 'F', childTypeKey: 'CHILD' }] }, [
  'notification',
  notNow,
])
path('somebody who has deleted all profiles', { deletedChildz: [{}] }, ['notification', notNow])

test('a family that has lost its profiles asks nothing more about them', () => {
  const childz = [{ familyKey: 'other' }]
  expect(
    getTargetRoute(
      childz,
      [],
      [],
      null,
      { postAuth: { createdFamilyKey: 'F', shouldFamilyTrack: true } },
      { prompted: true },
    ),
  ).toBeNull()
})

test('answers are merged, survive storage, and go when none is left', async () => {
  const { localConfig, operations } = newUser()
  await Promise.all([
    operations.update({ skippedFamilyInviteSelf: true }),
    operations.update({ shouldAckSetupComplete: false }),
  ])
  expect(await localConfig.getItem('postAuth')).toEqual({
    skippedFamilyInviteSelf: true,
    shouldAckSetupComplete: false,
  })
  await operations.update({ skippedFamilyInviteSelf: null, shouldAckSetupComplete: null })
  expect(await localConfig.get()).toEqual({})
  const birthDate = new Date(2030, 1, 1)
  await operations.update({ childData: { name: 'Bean', birthDate, genderKey: 'MALE' } })
  expect(readPostAuth(await localConfig.get()).childData?.birthDate).toEqual(birthDate)
})
