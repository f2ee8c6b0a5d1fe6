/** Changes to what the user has set on this device. */
import { named } from '~/client/log'
import { FamilyChildAvatarzModel } from '~/model/familyModel/familyChildz/FamilyChildzModel'
import { LocalStorageMapModel, LocalStorageModel } from '~/model/util'
import { checkPermissions, setPromptedPermissions } from '~/native/notification'
import { resolvePhotoUri } from '~/native/photoFile'
import { platform } from '~/platform'
import { isObject } from '~/util/value'
import { MigrationSet } from './runner'

/** The user model, as far as these steps need it. */
export interface LocalOwner {
  readonly userKey: string
  mapFamilyModelz<R>(fn: (family: { readonly familyKey: string }) => Promise<R>): Promise<R[]>
}

interface Args {
  userModel: LocalOwner
}
/**
 * Each user has a version of their own, such as 'anna.migrate', so one user's run doesn't skip the
 * steps of another on the same device.
 */
const versionOf = (userKey: string) => new LocalStorageModel<number>(`${userKey}.migrate`)

export const localStorageSet = new MigrationSet<Args>(
  named('model/migrate/localStorage'),
  [
    { version: 112, up: ({ userModel }) => removePlainAvatarz(userModel) },
    { version: 133, up: movePrompted },
    { version: 157, up: ({ userModel }) => removeHistoryTrackGroup(userModel) },
  ],
  {
    read: ({ userModel }) => versionOf(userModel.userKey).get(),
    write: ({ userModel }, version) => versionOf(userModel.userKey).set(version),
  },
)

/** Pictures under a plain path are gone after an update of the app. */
async function removePlainAvatarz(userModel: LocalOwner): Promise<void> {
  await userModel.mapFamilyModelz(async ({ familyKey }) => {
    const avatarz = new FamilyChildAvatarzModel(familyKey, userModel.userKey)
    const plain = Object.entries(await avatarz.get()).filter(([, avatar]) => avatar?.uri && isPlain(avatar.uri))
    // Null takes an entry out, and entries not named here stay: with mia at '/tmp/mia.jpg' and leo
    // at 'kuvi.photo.avatar:leo.jpg', only mia is passed and leo keeps the picture.
    if (plain.length > 0) await avatarz.setItemz(Object.fromEntries(plain.map(([childKey]) => [childKey, null])))
  })
}

function isPlain(uri: string): boolean {
  try {
    // A uri in the app's own form resolves to something else; one that comes back unchanged was a
    // plain path already.
    return resolvePhotoUri(uri) === uri
  } catch {
    // a path that leads out of its folder is no picture of ours
    return true
  }
}

async function movePrompted(): Promise<void> {
  // These keys belong to the device, not to a user, so a second user's run may find the new key
  // set and then changes nothing.
  if ((await platform.prefs.get('native.notification.prompted')) !== null) return
  const [stored, { alert }] = await Promise.all([platform.prefs.get('auth.notification'), checkPermissions()])
  // Alerts that are already allowed count as asked for. The new key is set before the old one
  // goes, so a run cut off in between keeps the answer.
  if (alert || wasPrompted(stored)) await setPromptedPermissions()
  await platform.prefs.clear('auth.notification')
}

function wasPrompted(stored: string | null): boolean {
  try {
    const value: unknown = JSON.parse(stored ?? 'null')
    // Two forms count, a bare true and an object with prompted true. With nothing stored, the text
    // 'null' is parsed and the result is false.
    return value === true || (isObject(value) && value.prompted === true)
  } catch {
    return false
  }
}

async function removeHistoryTrackGroup({ userKey }: LocalOwner): Promise<void> {
  await new LocalStorageMapModel<{ historyTrackGroup?: unknown }>(`${userKey}.localHistoryConfig`).setItem(
    'historyTrackGroup',
    null,
  )
}
