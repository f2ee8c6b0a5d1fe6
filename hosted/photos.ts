import type { Family } from '../server/family/context'
import { messageOf } from '../server/log'
import { photoOfUri } from '../server/photo/photo'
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
  return {
    removeByUri(familyKey, uri) {
      const photo = photoOfUri(familyKey, uri)
      if (photo) remove(() => bucket().file(nameOf(photo)).delete({ ignoreNotFound: true }))
    },
    removeFamily: (familyKey) => remove(() => bucket().deleteFiles({ prefix: `photo/${familyKey}/`, force: true })),
  }
}
