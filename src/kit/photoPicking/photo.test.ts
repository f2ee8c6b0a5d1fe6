import { beforeEach, expect, test, vi } from 'vitest'
import type { RootModel } from '~/model/rootModel/RootModel'
import { existsPhoto } from '~/native/photoFile'
import { type ImagePickerResult, platform } from '~/platform'
import type { MemoryPlatform } from '~/platform/memory'
import type { AlertButton } from '~/platform/ui'
import { uiConfig } from '~/ui/uiConfig'
import { ChildSelfAvatarHelper, TrackPhotoHelper } from '.'

/** What the user is asked, and answers. */
const user = vi.hoisted(() => ({
  asked: [] as string[],
  choose: 'Choose From Library' as string | null,
  press: null as string | null,
}))
vi.mock('~/platform/ui', async (load) => ({
  ...(await load<object>()),
  async showSelectDialog(entries: string[], { destructiveButtonIndex = -1 }) {
    user.asked.push(entries.map((entry, index) => (index === destructiveButtonIndex ? `${entry}!` : entry)).join())
    return user.choose === null ? null : entries.indexOf(user.choose)
  },
  alert(_title: string, message: string, buttons: AlertButton[] = [], { onDismiss = () => {} } = {}) {
    user.asked.push(message)
    const pressed = buttons.find(({ text }) => text === user.press)
    if (pressed) pressed.onPress?.()
    else onDismiss()
  },
}))

const phone = platform as MemoryPlatform
const picture: ImagePickerResult = {
  picture: { uri: 'picked', width: 2560, height: 1920, type: 'image/jpeg', fileSize: 3 },
}
beforeEach(() => {
  Object.assign(user, { asked: [], choose: 'Choose From Library', press: null })
  Object.assign(phone.photos, { diskFull: false, picked: picture })
  phone.photos.files.set('picked', new Uint8Array([1, 2, 3]))
})
const select = (photoUri?: string) =>
  new TrackPhotoHelper().selectPhoto(photoUri, uiConfig(), { pathPrefix: 'family1' })

test('a picked photo is copied into the folder of its family', async () => {
  const selection = await select()
  expect(selection).toEqual({ photoUri: expect.stringMatching(/^kuvi\.photo\.track:family1\//) })
  expect(await existsPhoto((selection as { photoUri: string }).photoUri)).toBe(true)
  expect(user.asked).toEqual(['Choose From Library,Take Photo'])
})

test('deleting the photo of a record leaves its file', async () => {
  const { photoUri } = (await select()) as { photoUri: string }
  user.choose = 'Delete Photo'
  expect(await select(photoUri)).toEqual({ deletePhotoUri: photoUri })
  expect(user.asked.at(-1)).toBe('Choose From Library,Take Photo,Delete Photo!')
  expect(await existsPhoto(photoUri)).toBe(true)
})

test.each<[string, string | null, ImagePickerResult, object, string?]>([
  ['a closed sheet', null, picture, { cancel: true }],
  ['a closed picker', 'Take Photo', { cancelled: true }, { cancel: true }],
  ['a phone without camera', 'Take Photo', { errorCode: 'camera_unavailable' }, { cancel: true }],
  [
    'a refused camera',
    'Take Photo',
    { errorCode: 'permission' },
    { permissionError: true },
    'Permission to access the camera is required',
  ],
  [
    'a refused library',
    'Choose From Library',
    { errorCode: 'permission' },
    { permissionError: true },
    'Permission to access photos is required',
  ],
])('%s', async (_, choose, picked, expected, told) => {
  user.choose = choose
  phone.photos.picked = picked
  expect(await select()).toEqual(expected)
  expect(user.asked[1]).toBe(told)
})

test('a full disk is told, and so is any other failure, which is also passed on', async () => {
  phone.photos.diskFull = true
  expect([await select(), user.asked[1]]).toEqual([{ diskFullError: true }, 'No space left on device'])
  phone.photos.picked = { errorCode: 'others', errorMessage: 'broken' }
  await expect(select()).rejects.toMatchObject({ code: 'others', message: 'broken' })
  expect(user.asked.at(-1)).toBe('broken')
  phone.photos.diskFull = false
  phone.photos.picked = { picture: { ...picture.picture, uri: 'gone' } }
  expect([await select(), user.asked.at(-1)]).toEqual([
    { photoUri: '' },
    'This picture can’t be saved. Try another one.',
  ])
})

test('a new avatar is placed on its own screen; a deleted one is gone with its file', async () => {
  const updateChild = vi.fn()
  const navigate = vi.fn()
  const context = (uri?: string) => ({
    childAvatarz: uri ? { me: { uri } } : {},
    childKey: 'me',
    familyKey: 'family1',
    navigation: { navigate },
    rootModel: { user: () => ({ family: () => ({ childAvatarz: () => ({ updateChild }) }) }) } as unknown as RootModel,
  })
  const helper = new ChildSelfAvatarHelper()
  const { photoUri } = (await helper.selectAvatar(context(), uiConfig())) as { photoUri: string }
  expect(navigate).toHaveBeenCalledWith('/account/family/child/avatar', {
    avatarPhotoUri: photoUri,
    childKey: 'me',
    familyKey: 'family1',
  })
  expect(updateChild).not.toHaveBeenCalled()

  user.choose = 'Delete Photo'
  expect(await helper.selectAvatar(context(photoUri), uiConfig())).toEqual({ deletePhotoUri: photoUri })
  expect(updateChild).toHaveBeenCalledWith('me', null)
  expect([await existsPhoto(photoUri), navigate.mock.calls.length]).toEqual([false, 1])
})
