import { expect, vi } from 'vitest'
import type { TrackTypeKey } from '~/commons/types'
import { FormScreen } from '~/component/form/FormScreen'
import { RateAppConfigModel } from '~/model/engagement'
import { ChildModel } from '~/model/familyModel/childModel/ChildModel'
import { FamilyUserConfigModel, FamilyUserConfigModel_Background } from '~/model/familyModel/familyUserConfigModel'
import { FamilyUserzModel } from '~/model/familyModel/familyUserz'
import type { RootModel } from '~/model/rootModel/RootModel'
import type { FamilyPhone } from '~/model/testKit'
import { LocalActivityConfigModel } from '~/model/userModel/localConfigz'
import type { Navigation } from '~/navigation'
import { EditorSupport } from '../EditorSupport'
import { createTrackFormSupportClass } from '../TrackFormSupport'
import type { EditorForm, EditorRouteParams } from '../types'

const opened: (() => void)[] = []
export function closeEditors(): void {
  for (const close of opened.splice(0)) close()
}

/** An open editor on that phone, without its drawing. */
export async function openEditor<Extra extends object>(
  phone: FamilyPhone,
  trackTypeKey: TrackTypeKey,
  params: Partial<EditorRouteParams> = {},
  support = new EditorSupport<EditorForm, Extra>(),
  /** What the user enters before the record has been read. */
  enteredAtOnce?: EditorForm,
) {
  const { childKey, familyKey } = phone.family
  const { userKey } = phone.dao
  const cm = new ChildModel(
    phone.device.database,
    phone.dao,
    { updateTrack: async () => undefined },
    childKey,
    familyKey,
    userKey,
  )
  // the screen beneath follows it as well
  const localActivityConfig = new LocalActivityConfigModel(userKey)
  opened.push(localActivityConfig.onValue(() => undefined))
  await localActivityConfig.awaitValue(() => true)
  const familyUserz = new FamilyUserzModel(phone.device.database, familyKey)
  opened.push(familyUserz.onValue(() => undefined))
  const user = {
    userKey,
    family: () => ({
      child: () => cm,
      familyUserConfig: () => new FamilyUserConfigModel(phone.device.database, familyKey, userKey),
      familyUserz: () => familyUserz,
      familyUserConfig_background: () => new FamilyUserConfigModel_Background(familyKey, userKey),
    }),
    localActivityConfig: () => localActivityConfig,
    isChildGone: async () => false,
    rateAppConfig: () => new RateAppConfigModel(),
  }
  const route = { params: { childKey, familyKey, ...params } as EditorRouteParams }
  const navigation = {
    addListener: () => () => undefined,
    dispatch: vi.fn(),
    getState: () => ({ routes: [{ key: 'editor' }] }),
    goBack: vi.fn(),
    setParams: (more: object) => Object.assign(route.params, more),
  }
  const Support = createTrackFormSupportClass(trackTypeKey, support)
  const fs = new Support({
    navigation: navigation as unknown as Navigation,
    route: { key: 'editor', params: { ...route.params } },
    rootModel: { user: () => user } as unknown as RootModel,
  })
  const screen = new FormScreen(fs, navigation)
  opened.push(screen.mount())
  const shownAtOnce = screen.getState().form
  const change = (patch: EditorForm) => screen.handleChangeForm((form) => ({ ...form, ...patch }))
  if (enteredAtOnce) change(enteredAtOnce)
  const status = () => screen.getState().formStatus.key
  await vi.waitFor(() => expect(status()).not.toBe('LOADING'))
  return {
    change,
    close: screen.handleSubmitCancel,
    delete: screen.handleSubmitDelete,
    save: screen.handleSubmitSave,
    form: () => screen.getState().form,
    shownAtOnce,
    params: route.params as EditorRouteParams,
    isClosed: () => navigation.goBack.mock.calls.length > 0,
    state: screen.getState,
    extra: () => fs.extraData,
  }
}
