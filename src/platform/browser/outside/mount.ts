import type { OutsideLook } from '../../outsideLook'
import type { LocalNotifications } from '../../shared/localNotifications'
import type { Outside } from '../../shared/outside'
import { element } from '../page'

/** From here on there is room for the app and for what a phone shows around it. */
const WIDE = '(min-width: 900px) and (min-height: 500px)'
const OPEN = 'data-outside'

/**
 * Offers the panel beside the app on wide screens. It loads when somebody asks for it, or when the app opens the system's
 * settings, which are part of it. All of it stands beside the body, so that nothing the app lays over its page covers it.
 */
export function mountOutside(
  outside: Outside,
  notifications: LocalNotifications,
  loadLook: () => Promise<OutsideLook>,
): void {
  const page = document.documentElement
  const toggle = element('button', { type: 'button', id: 'outside-toggle', ariaExpanded: 'false' }, 'Around the app')
  let isAskedFor = false

  function setOpen(open: boolean) {
    page.toggleAttribute(OPEN, open)
    toggle.ariaExpanded = String(open)
    if (open) load()
  }
  function load() {
    if (isAskedFor) return
    isAskedFor = true
    Promise.all([import('./OutsidePanel'), loadLook()])
      .then(([{ renderOutside }, look]) => renderOutside({ outside, notifications, look }))
      .catch((error: unknown) => {
        isAskedFor = false
        setOpen(false)
        // whoever waits for the settings goes on
        outside.closeSettings()
        console.error('the panel beside the app could not load', error)
      })
  }

  toggle.onclick = () => setOpen(!page.hasAttribute(OPEN))
  const wide = matchMedia(WIDE)
  const offer = () => (wide.matches ? page.append(toggle) : toggle.remove())
  wide.addEventListener('change', offer)
  offer()
  outside.state.subscribe(() => outside.state.get().settingsOpen && load())
}

export const isPanelVisible = (): boolean => document.documentElement.hasAttribute(OPEN) && matchMedia(WIDE).matches
