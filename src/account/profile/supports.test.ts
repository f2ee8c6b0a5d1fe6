/*
 * Runs the supports behind the profile forms against a test back end, with a phone that lives in
 * memory. One user, one root model and one navigation mock serve all the tests, which therefore
 * run in order and build on what earlier ones stored: the last removes a baby that the first has
 * saved. Each test saves through a support and then reads the outcome back through the model. The
 * modules under test are imported inside the tests, after the set-up has installed the phone.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { FormScreen } from '~/component/form/FormScreen'
import type { ListedChild } from '~/model/childType'
import type { RootModel } from '~/model/rootModel/RootModel'
import type { Navigation } from '~/navigation'
import { installPlatform } from '~/platform'
import { startBackEnd } from '~/platform/firebase/testKit'
import { type MemoryPlatform, memoryPlatform } from '~/platform/memory'
import { addDays } from '~/util/date'

/**
 * Filled once by the set-up and shared by all the tests, so profiles and families pile up from one
 * test to the next.
 */
let backEnd: Awaited<ReturnType<typeof startBackEnd>>
let phone: MemoryPlatform
let rootModel: RootModel
// The order matters: the back end gives the app, the phone is built around that app, and only then
// are the modules imported that look at the phone. The limit of four minutes covers the start of
// the back end and the loading of the screens.
beforeAll(async () => {
  backEnd = await startBackEnd()
  const app = await backEnd.join('anna')
  phone = memoryPlatform({ firebase: app })
  installPlatform(phone)
  // loaded now, since some modules look at the phone only once
  const { sqlite } = await import('~/model/sqlite/Sqlite')
  // Opened with the same app that the phone holds, so both speak for the same user.
  rootModel = await (await import('~/model/rootModel/RootModel')).RootModel.open(
    app.auth,
    app.database,
    app.messaging,
    sqlite,
  )
  // the screens bring the whole toolkit along, which on a busy machine takes longer than a test may
  await import('./FamilyCreateScreen')
}, 240_000)
// Takes down in reverse: the model lets go of the back end before that ends.
afterAll(async () => {
  await rootModel.close()
  await backEnd.end()
})

const dispatch = vi.fn()
/**
 * Only these methods exist. A support that calls another one fails with a type error at run time,
 * because the cast below hides the gap from the compiler.
 */
const calls: Partial<Navigation> = {
  addListener: vi.fn(),
  dispatch,
  getState: vi.fn().mockReturnValue({}),
  goBack: vi.fn(),
}
const navigation = calls as Navigation
/**
 * Nine days old, with the switch of the due date off, so no adjusted date is stored.
 */
const baby = (name: string) => ({ name, birthDate: addDays(Date.now(), -9), birthDateAdjustedEnabled: false })
/**
 * Waits until the list holds the name, as a save may return before the list has caught up. It
 * answers with the first match, so each test needs names of its own; a name that never arrives
 * ends in the test's timeout.
 */
const find = async (name: string) => {
  const childz = await rootModel
    .user()
    .childz()
    .awaitValue((all) => all.some((child) => child.name === name))
  return childz.find((child) => child.name === name)
}

test('a baby never lands in the private family, also when that is the only one', async () => {
  const { FamilyChildSupport } = await import('./FamilyChildSupport')
  // Made before any baby is saved, so that at the first save the private family is the only
  // candidate.
  const own = await rootModel.user().createFamilySelf()
  await new FamilyChildSupport({ navigation, rootModel }).save(baby('Mia'))
  await new FamilyChildSupport({ navigation, rootModel }).save(baby('Max'))
  const [mia, max] = [await find('Mia'), await find('Max')]
  // The first save has to make another family, and the second has to find that one again instead
  // of making a third.
  expect(mia?.familyKey).not.toBe(own.familyKey)
  expect(max?.familyKey).toBe(mia?.familyKey)
})

test('a baby that is added from the pregnancy’s tabs is the one shown, whoever was chosen before', async () => {
  const { FamilyChildSupport } = await import('./FamilyChildSupport')
  const user = rootModel.user()
  // Chooses somebody else first, so the check below passes only if the save itself moves the
  // choice to the new baby.
  await user.childKey().set('parent')
  await user.localConfig().setItemz({ childTypeKey: 'PREGNANCY' })
  await new FamilyChildSupport({ createFirstChild: true, navigation, rootModel }).save(baby('Noa'))
  // The key in memory is read before the wait for the list begins, so the choice must be in place
  // as soon as the save returns.
  expect(user.childKeyByScreenManager().getChildKeyModel().getInMemoryChildKey()).toBe((await find('Noa'))?.key)
})

test('a profile that was edited in two places at once keeps both changes', async () => {
  const { FamilyChildSupport } = await import('./FamilyChildSupport')
  const { FamilyPregnancySupport } = await import('./FamilyPregnancySupport')
  await new FamilyChildSupport({ navigation, rootModel }).save(baby('Lou'))
  const dueDate = addDays(Date.now(), 90)
  await new FamilyPregnancySupport({ navigation, rootModel }).save({ dueDate, name: 'Bean', trackPregnancy: true })
  const [lou, bean] = [await find('Lou'), await find('Bean')]
  // Both rounds start from the same profiles, read before any change. The first round sets the
  // gender, and the second sets the name while its form still holds no gender. If a save wrote the
  // whole form, the second would wipe out what the first had stored.
  for (const change of [{ genderKey: 'FEMALE' }, { name: 'Robin' }] as const) {
    const child = new FamilyChildSupport({ navigation, profile: lou, rootModel })
    await child.save({ ...child.createEmptyForm(), ...change })
    const pregnancy = new FamilyPregnancySupport({ navigation, profile: bean, rootModel })
    await pregnancy.save({ ...pregnancy.createEmptyForm(), ...change })
  }
  // Only a profile with both changes counts. Two are expected, the baby and the pregnancy; if
  // either lost a change, the wait would run into the timeout.
  const girls = ({ genderKey, name }: ListedChild) => name === 'Robin' && genderKey === 'FEMALE'
  await rootModel
    .user()
    .childz()
    .awaitValue((all) => all.filter(girls).length === 2)
})

test('the switch of the own profile leaves a name that another device has given meanwhile', async () => {
  const { FamilyUserSelfFormSupport } = await import('./FamilyUserSelfFormSupport')
  const user = rootModel.user()
  const own = { name: 'Anna', navigation, rootModel }
  await new FamilyUserSelfFormSupport(own).save({ name: 'Anna', trackParent: true })
  const profile = await find('Anna')
  // Two forms opened on the same profile, like two devices. The second still holds "Anna" when it
  // saves, after the first has stored "Annie".
  const [renames, switches] = [own, own].map((props) => new FamilyUserSelfFormSupport({ ...props, profile }))
  await renames?.save({ name: 'Annie', trackParent: true })
  await switches?.save({ name: 'Anna', trackParent: false })
  // Reads the list that includes disabled profiles, since turning the tracking off is expected to
  // disable the profile and not to delete it.
  const childz = await user.childzIncludeDisabled().awaitValue((all) => all.some(({ disabled }) => disabled))
  expect(childz.find(({ key }) => key === profile?.key)).toMatchObject({ disabled: true, name: 'Annie' })
  // The name is held in the user's own record as well as in the profile, and the late save must
  // leave both alone.
  expect((await user.userSelf().get())?.name).toBe('Annie')
})

test('a second Save goes on with the family that the first has made', async () => {
  const { FamilyCreateSupport } = await import('./FamilyCreateScreen')
  const { FamilyModel } = await import('~/model/familyModel/FamilyModel')
  const familyKeyz = rootModel.user().familyKeyz()
  const before = (await familyKeyz.get()).length
  // One support for all three saves, as it has to remember the family between them.
  const support = new FamilyCreateSupport({ navigation, rootModel })
  // A name of nothing but a space counts as missing. The refusal comes before a family is made, so
  // the count stays the same.
  await expect(support.save(baby(' '))).rejects.toMatchObject({ formError: { name: 'required' } })
  expect(await familyKeyz.get()).toHaveLength(before)

  // Fails once, at the step after the family has been made. The next save runs the real method,
  // and the count of one more family shows that the first attempt's family was used again.
  vi.spyOn(FamilyModel.prototype, 'createChild').mockRejectedValueOnce(new Error('full'))
  await expect(support.save(baby('Kim'))).rejects.toThrow('full')
  await support.save(baby('Kim'))
  await find('Kim')
  expect(await familyKeyz.get()).toHaveLength(before + 1)
})

test('a removal is counted and announced only when the back end has done it', async () => {
  const { FamilyChildSupport } = await import('./FamilyChildSupport')
  const { ChildModel } = await import('~/model/familyModel/childModel/ChildModel')
  // Relies on the baby that the first test has stored.
  const support = new FamilyChildSupport({ navigation, profile: await find('Max'), rootModel })
  const screen = new FormScreen(support, navigation)
  screen.mount()
  // The form has to be ready before the removal is submitted.
  await vi.waitUntil(() => screen.getState().canSave)
  // The name that the registry for children builds from its kind, picked out of all that went to
  // analytics.
  const events = () =>
    phone.sinks.entries().filter(({ args, sink }) => sink === 'analytics' && args[0] === 'delete_child')

  // The first attempt fails with a form error, so the message must show while nothing is counted
  // and no navigation is dispatched. This also needs the earlier tests to have dispatched nothing.
  vi.spyOn(ChildModel.prototype, 'delete').mockRejectedValueOnce(support.error({ form: 'serverError' }))
  await screen.handleSubmitDelete()
  expect([support.extraData.deleteError, events(), dispatch.mock.calls]).toEqual([{ form: 'serverError' }, [], []])

  await screen.handleSubmitDelete()
  // The second attempt goes through: the old error is cleared, and there is one event, not one for
  // each attempt.
  expect([support.extraData.deleteError, events().length]).toEqual([null, 1])
  expect(dispatch.mock.calls[0]?.[0].payload.params).toEqual({ toast: 'Your family has been updated' })
})
