import { keyboard } from './keyboard'
import { withoutMotion } from './stack/motion'

/** Gives true when it used the press up. */
export type BackHandlerFn = () => boolean

const handlers: BackHandlerFn[] = []
let navigator: BackHandlerFn = () => false
let screensOnWayOut = 0
let armed = false
let leaving = false

/**
 * The phone's back key: Escape and the browser's Back. The handler added last runs first; a press that none uses goes to the navigator,
 * and one that the navigator can't use either leaves the app, as on a phone.
 */
export const backHandler = {
  add(handler: BackHandlerFn): () => void {
    handlers.push(handler)
    return () => {
      const at = handlers.lastIndexOf(handler)
      if (at >= 0) handlers.splice(at, 1)
    }
  },
  /** The router's part: go back and give true, or false on the first screen. */
  setNavigator(goBack: BackHandlerFn): () => void {
    navigator = goBack
    return () => {
      if (navigator === goBack) navigator = () => false
    }
  },
  /** For as long as a screen that the app has left is still seen: a press that was meant for it must not leave the app. */
  screenLeaves(): () => void {
    screensOnWayOut++
    return () => void screensOnWayOut--
  },
  /** A press of the key, as from a test or a gesture. */
  press(): boolean {
    for (const handler of [...handlers].reverse()) if (handler()) return true
    return navigator() || screensOnWayOut > 0
  },
}

const MARK = 'appBack'

// Back can only be caught when there is an entry of ours to go back from. Browsers skip entries made without a touch, so it is made at the first one.
function arm(): void {
  if (armed || leaving) return
  armed = true
  if (history.state?.[MARK] !== true) history.pushState({ ...history.state, [MARK]: true }, '')
}

function onPopState({ hasUAVisualTransition }: PopStateEvent): void {
  if (!armed || history.state?.[MARK] === true) return
  armed = false
  // a swipe from the edge, in which the browser has moved the screen away itself
  if (hasUAVisualTransition ? withoutMotion(backHandler.press) : backHandler.press()) arm()
  else {
    leaving = true
    history.back()
    // a page that was opened directly has nothing to go back to: it stays, and its next Back must work again
    setTimeout(() => {
      leaving = false
    }, 500)
  }
}

function onKeyDown(event: KeyboardEvent): void {
  // while a text is being composed, Escape belongs to the input method
  if (event.key !== 'Escape' || event.defaultPrevented || event.isComposing) return
  // the first press closes the keyboard, as the phone itself does it
  if (keyboard.focusedField()) keyboard.dismiss()
  else if (!backHandler.press()) return
  event.preventDefault()
}

/** Started by `UiHost`. */
export function watchBackKey(): () => void {
  // a reload keeps the entry
  armed = history.state?.[MARK] === true
  window.addEventListener('popstate', onPopState)
  window.addEventListener('keydown', onKeyDown)
  window.addEventListener('pointerup', arm, true)
  window.addEventListener('keyup', arm, true)
  return () => {
    window.removeEventListener('popstate', onPopState)
    window.removeEventListener('keydown', onKeyDown)
    window.removeEventListener('pointerup', arm, true)
    window.removeEventListener('keyup', arm, true)
  }
}
