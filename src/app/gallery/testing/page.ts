import '~/app/fonts.css'
import { installPlatform } from '~/platform'
import { memoryPlatform } from '~/platform/memory'

export async function open(): Promise<void> {
  installPlatform(memoryPlatform())
  // only now: every other module may read the phone's facts while it loads
  const { show } = await import('./show')
  show()
}
