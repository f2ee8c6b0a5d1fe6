import { keyboard } from './keyboard'

/** How much of the page's bottom a list must give way to: the on-screen keyboard and the bar above it. */
export const AVOID = 'var(--ui-avoid, 0px)'

let barHeight = 0

/** The accessory bar on show reports its height; 0 when it goes. */
export function setBarHeight(height: number): void {
  barHeight = height
  update()
}

function update(): void {
  const view = window.visualViewport
  // pinch zoom also makes the visible part smaller, without any keyboard
  const covered =
    view && view.scale < 1.01 && keyboard.isShown() ? Math.max(0, window.innerHeight - view.height - view.offsetTop) : 0
  const { style } = document.documentElement
  style.setProperty('--ui-keyboard', `${covered}px`)
  style.setProperty('--ui-avoid', `${covered + barHeight}px`)
  showFocusedField()
}

/** A field under the keyboard or the bar can't be typed into with open eyes. */
function showFocusedField(): void {
  if (!keyboard.focusedField()) return
  requestAnimationFrame(() => keyboard.focusedField()?.node.scrollIntoView({ block: 'nearest', behavior: 'smooth' }))
}

/** Started by `UiHost`. */
export function watchViewport(): () => void {
  const view = window.visualViewport
  view?.addEventListener('resize', update)
  view?.addEventListener('scroll', update)
  const removers = [
    keyboard.on('didShow', update),
    keyboard.on('didHide', update),
    keyboard.on('focus', showFocusedField),
  ]
  return () => {
    view?.removeEventListener('resize', update)
    view?.removeEventListener('scroll', update)
    for (const remove of removers) remove()
  }
}
