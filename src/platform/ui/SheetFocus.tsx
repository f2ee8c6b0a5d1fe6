import { type ReactNode, useEffect, useRef } from 'react'
import { afterPaint } from './interactions'
import { keepFocusOut } from './keepFocusOut'
import { COVERED, focusOpener, type Openers, takeOpeners } from './openers'

/** Around a sheet: takes the focus, keeps it out of the screens that show through, and gives it back to what opened the sheet. */
export function SheetFocus({ children, isInFront }: { children: ReactNode; isInFront: boolean }) {
  const frame = useRef<HTMLDivElement>(null)
  const openers = useRef<Openers>(undefined)

  useEffect(() => {
    const sheet = frame.current
    if (!isInFront || !sheet) return
    // a choice that opened this sheet is gone by the time it closes
    openers.current ??= takeOpeners()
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
      focusOpener(openers.current ?? [])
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
