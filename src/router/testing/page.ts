import '~/app/fonts.css'
import { installPlatform } from '~/platform'
import type { Firebase } from '~/platform/backend'
import { memoryPlatform } from '~/platform/memory'

export async function open(): Promise<void> {
  const query = new URLSearchParams(location.search)
  const firebase = { auth: { currentUser: { uid: 'anna' } } } as Firebase
  installPlatform(memoryPlatform({ firebase, prefs: JSON.parse(query.get('prefs') ?? '{}') }))
  // only now: every other module may read the phone's facts while it loads
  const { show } = await import('./show')
  show()
}
