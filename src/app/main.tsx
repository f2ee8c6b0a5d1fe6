import './fonts.css'
import { installPlatform } from '~/platform'
import { browserPlatform } from '~/platform/browser'
import { showPage } from '~/platform/browser/page'

try {
  installPlatform(await browserPlatform())
  // only now: every other module may read the phone's facts while it loads
  const { start } = await import('./start')
  start()
} catch (error) {
  console.error(error)
  showPage({
    title: 'Kuvi could not start',
    text: error instanceof Error ? error.message : String(error),
    button: { label: 'Try again', onPress: () => location.reload() },
  })
}
