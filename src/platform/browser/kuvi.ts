import type { BuildVariant, Kuvi } from '../device'
import type { Os } from '../host'

export interface BuildFacts {
  buildVariant: BuildVariant
  versionName: string
  versionCode: number
}

export const browserKuvi = (build: BuildFacts, deviceName: string, os: Os): Kuvi => ({
  ...build,
  deviceModel: describeBrowser(navigator.userAgent),
  deviceName,
  runtime: describeRuntime(navigator.userAgent),
  initialWakeLock: false,
  ...createWakeLock(),
  ...(os === 'android' ? { permissionName: async () => 'Files and media' } : {}),
  inAppReview: { isAvailable: () => false, request: async () => false },
})

/** The browser drops the lock whenever the page hides, so it is taken again when the page shows. */
function createWakeLock(): Pick<Kuvi, 'getWakeLock' | 'setWakeLock'> {
  let wanted = false
  let lock: WakeLockSentinel | undefined
  const hold = async () => {
    if (!wanted || document.hidden || !navigator.wakeLock || (lock && !lock.released)) return
    try {
      const taken = await navigator.wakeLock.request('screen')
      if (wanted) lock = taken
      else await taken.release()
    } catch {
      // refused while the battery is low; tried again when the page next shows
    }
  }
  document.addEventListener('visibilitychange', hold)
  return {
    getWakeLock: async () => wanted,
    async setWakeLock(next) {
      wanted = next
      if (wanted) return hold()
      await lock?.release()
      lock = undefined
    },
  }
}

function describeBrowser(agent: string): string {
  const browser = /(Edg|Firefox|Chrome|Safari)\//.exec(agent)?.[1] ?? 'Browser'
  const system = /(iPhone|iPad|Android|Windows|Mac OS|Linux)/.exec(agent)?.[1]
  return system ? `${browser} on ${system}` : browser
}

/** Every browser of an iPhone has Safari's engine, and none of them calls itself "Chrome" or "Firefox" there. */
function describeRuntime(agent: string): string {
  const [, browser, version] = /(Chrome|Firefox)\/(\d+)/.exec(agent) ?? []
  if (!browser) return 'JavaScriptCore'
  return `${browser === 'Chrome' ? 'V8' : 'SpiderMonkey'} (${browser} ${version})`
}
