import { type Firebase, platform } from '~/platform'

/** The hosted services as one client object: accounts, realtime database, callable functions, messaging, files. */
export const firebase: Firebase = {
  get options() {
    return platform.firebase.options
  },
  get auth() {
    return platform.firebase.auth
  },
  get database() {
    return platform.firebase.database
  },
  get pagesUrl() {
    return platform.firebase.pagesUrl
  },
  get messaging() {
    return platform.firebase.messaging
  },
  get installations() {
    return platform.firebase.installations
  },
  get storage() {
    return platform.firebase.storage
  },
  callable: (name) => platform.firebase.callable(name),
}
