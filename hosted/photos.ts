import type { Family } from '../server/family/context'

/** No photo gets here yet, so there is none to remove. */
export const createPhotos = (): Family['photos'] => ({ removeByUri() {}, removeFamily() {} })
