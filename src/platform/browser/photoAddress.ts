/** Where the service worker finds photo files; pages and worker must agree. */
export const PHOTO_CACHE = 'kuvi-photos'
export const PHOTO_PATH = '/photo-file/'
