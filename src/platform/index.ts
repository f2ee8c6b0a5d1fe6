import type { Platform } from './types'

export type * from './backend'
export type * from './device'
export type * from './host'
export type * from './notifications'
export type * from './outsideLook'
export type * from './sinks'
export type * from './stores'
export type { Platform } from './types'

let installed: Platform | undefined

/** Called by the entry before any other module of the app loads; tests install the in-memory one. */
export function installPlatform(next: Platform): void {
  installed = next
}

/** The phone that the app runs on. */
export const platform: Platform = new Proxy({} as Platform, {
  get(_, name: keyof Platform) {
    if (!installed) throw new Error('no platform installed')
    return installed[name]
  },
})
