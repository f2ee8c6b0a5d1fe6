import type { BuildVariant } from '../device'

declare const __BUILD_VARIANT__: BuildVariant | undefined

export const buildVariant: BuildVariant = typeof __BUILD_VARIANT__ === 'undefined' ? 'debug' : __BUILD_VARIANT__

// the build fills in `import.meta.env` only where it is written out so
const env = (import.meta as { env?: Record<string, string | undefined> }).env
/** Links that begin with it, or with one of its variants ("…-alpha://"), belong to the app. */
export const urlScheme = env?.VITE_URL_SCHEME || 'com.kuvi.baby'

/** Where the back end is. Without a setting, all of it is at the address that the app came from. */
export const backEnd = () => ({
  url: env?.VITE_SERVER_URL || location.origin,
  apiKey: env?.VITE_API_KEY,
  addresses: {
    accounts: env?.VITE_ACCOUNTS_URL,
    tokens: env?.VITE_TOKENS_URL,
    database: env?.VITE_DATABASE_URL,
    functions: env?.VITE_FUNCTIONS_URL,
    files: env?.VITE_FILES_URL,
    pages: env?.VITE_PAGES_URL,
    push: env?.VITE_PUSH_URL,
  },
})
