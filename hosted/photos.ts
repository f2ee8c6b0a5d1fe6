import type { Family } from '../server/family/context'
import { messageOf } from '../server/log'
import { photoOfUri } from '../server/photo/photo'
import { Places } from '../server/reminder/Places'
import { nameOf } from './photoUse'
import type { Services } from './services'
import type { Snapshot } from './snapshot'

/** Photos that go with a profile or a family. No record shows them any more, so the sweep takes what stays here by a failure. */
export function createPhotos({ effects }: Snapshot, { bucket, log }: Services): Family['photos'] {
  const remove = (work: () => Promise<unknown>) =>
    void effects.push(async () => {
      try {
        await work()
      } catch (error) {
        log('photos not removed', { message: messageOf(error) })
      }
    })
  // a profile may have hundreds, and a call has a minute
  const places = new Places(20)
  const names: string[] = []
  const removeOne = (name: string) => places.within('', () => bucket().file(name).delete({ ignoreNotFound: true }))
  return {
    removeByUri(familyKey, uri) {
      const photo = photoOfUri(familyKey, uri)
      if (photo && names.push(nameOf(photo)) === 1) remove(() => Promise.all(names.map(removeOne)))
    },
    removeFamily: (familyKey) => remove(() => bucket().deleteFiles({ prefix: `photo/${familyKey}/`, force: true })),
  }
}
