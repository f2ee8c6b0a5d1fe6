// the order of these imports is the order of the start: logs first, then the handlers that must miss nothing
import '~/client/log'
import '~/native/notification'
import { tagError } from '~/client/crash'
import { dlog } from '~/client/log'
import { platform } from '~/platform'
import { AppRegistry, setUiColors } from '~/platform/ui'
import { background } from '~/reminder/background'
import { onScreens } from '~/router/container'
import { uiConfig } from '~/ui/uiConfig'
import { App } from './App'

/** Brings the process up, for the user as well as for a push message, which needs no screens. */
export function start(onShown?: () => void): void {
  platform.host.setUncaughtHandler((error) => tagError(error, 'An uncaught error occurred'))
  dlog('app')('start')
  background()
  AppRegistry.registerComponent('main', () => App)
  if (platform.host.headless) return

  const colorSystemParts = () => setUiColors({ dark: uiConfig.darkActive })
  colorSystemParts()
  uiConfig.onChange(colorSystemParts)
  if (onShown) onScreens(onShown)
  AppRegistry.runApplication('main', { rootTag: document.getElementById('root') })
}
