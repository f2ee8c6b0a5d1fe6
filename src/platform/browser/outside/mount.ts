import type { LocalNotifications } from '../../shared/localNotifications'
import type { Outside } from '../../shared/outside'

/** From here on there is room for the app and for what a phone shows around it. */
const WIDE = '(min-width: 900px)'

/** Shows the panel beside the app on wide screens, and over it while the system's settings are open. It loads when first shown. */
export function mountOutside(outside: Outside, notifications: LocalNotifications): void {
  const wide = matchMedia(WIDE)
  let loading = false
  const look = () => {
    if (loading || !(wide.matches || outside.state.get().settingsOpen)) return
    loading = true
    import('./OutsidePanel')
      .then(({ renderOutside }) => renderOutside(outside, notifications))
      .catch((error: unknown) => {
        loading = false
        // whoever waits for the settings goes on
        outside.closeSettings()
        console.error('the panel beside the app could not load', error)
      })
  }
  wide.addEventListener('change', look)
  outside.state.subscribe(look)
  look()
}

export const isPanelVisible = (): boolean => matchMedia(WIDE).matches
