import { type ReactNode, useEffect, useRef } from 'react'
import { afterPaint } from './interactions'
import { keepFocusOut } from './keepFocusOut'

/** How the navigator marks the screens beneath the one in front. */
const COVERED = '[aria-hidden="true"]'

/** A press leaves the focus where it was, also a screen reader's: only this tells what opened a sheet. */
let lastPressed: Element | null = null
export const rememberPress = (control: Element): void => {
  lastPressed = control
}

/** What opened a sheet that has given way to another, as a choice does to its editor. */
let handedOn: (Element | null)[] = []

/** Around a sheet: takes the focus, keeps it out of the screens that show through, and gives it back to what opened the sheet. */
export function SheetFocus({ children, isInFront }: { children: ReactNode; isInFront: boolean }) {
  const frame = useRef<HTMLDivElement>(null)
  const openers = useRef<(Element | null)[]>(undefined)

  useEffect(() => {
    const sheet = frame.current
    if (!isInFront || !sheet) return
    // a choice that opened this sheet is gone by the time it closes
    openers.current ??= [lastPressed, document.activeElement, ...handedOn]
    handedOn = []
    // a sheet's panel may come later than its frame
    const arrival = new MutationObserver(() => takeFocus(sheet) && arrival.disconnect())
    // taking the focus lays the page out, which would hold up the sheet's first frame; the others don't wait for it
    const cancel = afterPaint(() => {
      if (!takeFocus(sheet)) arrival.observe(sheet, { childList: true, subtree: true })
    })
    const uncover = keepFocusOut(coveredBy(sheet), () => takeFocus(sheet))
    return () => {
      cancel()
      arrival.disconnect()
      uncover()
      const opener = openers.current?.find(canTakeFocus)
      opener?.focus({ preventScroll: true })
      handedOn = opener ? [] : (openers.current?.filter((each) => each?.isConnected) ?? [])
    }
  }, [isInFront])

  return (
    <div ref={frame} style={{ display: 'contents' }}>
      {children}
    </div>
  )
}

/** False while there is no panel. */
function takeFocus(sheet: HTMLElement): boolean {
  const panel = sheet.querySelector<HTMLElement>('[role="dialog"]')
  if (sheet.contains(document.activeElement)) return true
  if (!panel) return false
  panel.tabIndex = -1
  panel.style.outline = 'none'
  panel.focus({ preventScroll: true })
  return true
}

function coveredBy(sheet: Element): Element[] {
  const covered: Element[] = []
  for (let level: Element | null = sheet; level && level !== document.body; level = level.parentElement)
    for (let below = level.previousElementSibling; below; below = below.previousElementSibling)
      if (below.matches(COVERED) || below.querySelector(`:scope > ${COVERED}`)) covered.push(below)
  return covered
}

/** Not a text field, whose keyboard would open again. */
const canTakeFocus = (element: Element | null): element is HTMLElement =>
  element instanceof HTMLElement && element.isConnected && element.matches('[data-touch]') && !element.closest(COVERED)
