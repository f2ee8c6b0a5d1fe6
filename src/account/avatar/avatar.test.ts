import { expect, test } from 'vitest'
import { FamilyChildAvatarzModel } from '~/model/familyModel/familyChildz/avatarz'
import { copyToAvatarPhoto, existsPhoto } from '~/native/photoFile'
import { installPlatform } from '~/platform'
import { memoryPlatform } from '~/platform/memory'
import { FamilyChildAvatarSupport } from './FamilyChildAvatarSupport'

test('the old photo goes only once the new one is the profile’s, and a new one that is not taken goes', async () => {
  const phone = memoryPlatform()
  installPlatform(phone)
  phone.photos.files.set('picked', new Uint8Array([1]))
  const pick = async () => (await copyToAvatarPhoto('picked')).photoUri
  const [old, refused, taken] = [await pick(), await pick(), await pick()]
  const files = () => Promise.all([old, refused, taken].map(existsPhoto))
  const avatarz = new FamilyChildAvatarzModel('family', 'anna')
  await avatarz.updateChild('mia', { uri: old })
  const props = { avatarPhotoUri: undefined, childKey: 'mia' }

  const full = {
    getChild: (key: string) => avatarz.getChild(key),
    updateChild: () => Promise.reject(new Error('full')),
  }
  const failing = new FamilyChildAvatarSupport({ ...props, avatarz: full })
  await expect(failing.save({ uri: refused })).rejects.toThrow('full')
  await failing.cancel({ uri: refused })
  expect(await files()).toEqual([true, false, true])

  const support = new FamilyChildAvatarSupport({ ...props, avatarz })
  await support.save({ uri: taken })
  await support.save({ uri: taken })
  expect(await files()).toEqual([false, false, true])
})
