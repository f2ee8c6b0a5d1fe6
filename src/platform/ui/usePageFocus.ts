import { type RefObject, useEffect } from 'react'
import { afterPaint } from './interactions'
import { COVERED, focusOpener, takeOpeners } from './openers'

/**
 * Gives a page the focus while it `isOpen`, so that a screen reader says its heading and keys go on from there, and then gives it back
 * to what has opened the page. Sheets have `SheetFocus`, which also guards what shows through.
 */
export function usePageFocus(ref: RefObject<HTMLElement | null>, isOpen: boolean): void {
  useEffect(() => {
    const page = ref.current
    if (!isOpen || !page) return
    const openers = takeOpeners()
    // the first screen of a start: a browser says that by itself
    if (!openers.length) return
    // a page whose code or record still loads has its heading later
    const arrival = new MutationObserver(() => takeFocus(page) && arrival.disconnect())
    // taking the focus lays the page out, which would hold up its first frame
    const cancel = afterPaint(() => {
      if (!takeFocus(page)) arrival.observe(page, { characterData: true, childList: true, subtree: true })
    })
    // said as the focus comes; the next tab would go by the name of this one
    const forget = () => {
      page.role = null
      page.ariaLabel = null
    }
    page.addEventListener('blur', forget)
    return () => {
      page.removeEventListener('blur', forget)
      cancel()
      arrival.disconnect()
      // by then, the screen beneath is uncovered; who has gone on meanwhile keeps the focus
      afterPaint(() => {
        if (isNowhere()) focusOpener(openers)
      })
    }
  }, [isOpen, ref])
}

/** False while it has no name. */
function takeFocus(page: HTMLElement): boolean {
  if (!isNowhere()) return true
  const name = nameOf(page)
  if (!name) return false
  page.tabIndex = -1
  page.style.outline = 'none'
  page.role = 'region'
  page.ariaLabel = name
  page.focus({ preventScroll: true })
  return true
}

/** Of several tabs, the chosen one says where somebody is; their first heading may be that of a card. */
const nameOf = (page: HTMLElement) =>
  page.querySelector('[role="tab"][aria-selected="true"]')?.textContent ??
  [...page.querySelectorAll('h1, [role="heading"]')].find((each) => each.textContent)?.textContent

/** Also on its way there, in a screen that is covered or closes. */
function isNowhere(): boolean {
  const { activeElement: at, body } = document
  return !at || at === body || at.closest(`${COVERED}, [inert]`) !== null
}
