import type { BuildVariant } from '../device'

declare const __BUILD_VARIANT__: BuildVariant | undefined

export const buildVariant: BuildVariant = typeof __BUILD_VARIANT__ === 'undefined' ? 'debug' : __BUILD_VARIANT__

const { env } = import.meta as { env?: Record<string, string | undefined> }
/** Links that begin with it, or with one of its variants ("…-alpha://"), belong to the app. */
export const urlScheme = env?.VITE_URL_SCHEME || 'com.kuvi.baby'
