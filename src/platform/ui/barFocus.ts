import { keyboard } from './keyboard'

/**
 * Lets Tab lead from a field into its bar, where there is something to choose, and on from there. Meanwhile the field stays in edit,
 * as it does when the bar is pressed: left for good, it would take the bar along, and with it the unit that was to be chosen.
 */
export function watchBarFocus(bar: HTMLElement): () => void {
  const fieldNode = () => keyboard.focusedField()?.node
  const isIn = (node: EventTarget | null) => node instanceof Node && bar.contains(node)

  const onFocusMove = (event: FocusEvent) => {
    const field = fieldNode()
    if (!field) return
    const { relatedTarget: other, target, type } = event
    // neither the toolkit nor the form hears that the focus has gone from the field to its bar, or has come back
    if (target === field && isIn(other)) event.stopImmediatePropagation()
    // from the bar to somewhere else: now the field hears of it
    else if (type === 'focusout' && isIn(target) && other !== field && !isIn(other))
      field.dispatchEvent(new FocusEvent('focusout', { bubbles: true, relatedTarget: other }))
  }
  const onKey = (event: KeyboardEvent) => {
    const field = fieldNode()
    if (event.key !== 'Tab' || !field) return
    const at = document.activeElement
    if (at === field) {
      // a bar without a choice only spares typing: one more stop at every field would be in the way
      if (event.shiftKey || !bar.querySelector('[role="radiogroup"]') || hasNextPart(field)) return
      const [first] = stopsOf(bar)
      first?.focus({ preventScroll: true })
      if (first) event.preventDefault()
    } else if (isIn(at)) {
      const stops = stopsOf(bar)
      if (at !== (event.shiftKey ? stops[0] : stops.at(-1))) return
      field.focus({ preventScroll: true })
      // forwards, the browser itself goes on from the field
      if (event.shiftKey) event.preventDefault()
    }
  }
  // what the bar does is meant for a field that has the focus: it may close it, or go on in another
  const onClick = ({ target }: MouseEvent) => {
    const field = fieldNode()
    const pressed = document.activeElement
    if (!field || !(pressed instanceof HTMLElement) || !isIn(pressed) || !isIn(target)) return
    field.focus({ preventScroll: true })
    // once that is drawn
    setTimeout(() => {
      if (fieldNode() === field && document.activeElement === field) pressed.focus({ preventScroll: true })
    })
  }
  // a press elsewhere ends the edit of the field that has the focus
  const onDown = ({ target }: PointerEvent) => {
    if (isIn(document.activeElement) && !isIn(target)) fieldNode()?.focus({ preventScroll: true })
  }

  const watching = new AbortController()
  const options = { capture: true, signal: watching.signal }
  addEventListener('focusin', onFocusMove, options)
  addEventListener('focusout', onFocusMove, options)
  addEventListener('keydown', onKey, options)
  addEventListener('click', onClick, options)
  addEventListener('pointerdown', onDown, options)
  return () => watching.abort()
}

/** From pounds, Tab leads to the ounces first: they stand in one row, and share their bar. */
function hasNextPart(field: HTMLElement): boolean {
  const parts = [...(field.closest('[data-touch]')?.querySelectorAll('input') ?? [])]
  return parts.some((part) => part === field) && parts.at(-1) !== field
}

const stopsOf = (bar: HTMLElement) => [...bar.querySelectorAll<HTMLElement>('[tabindex="0"]')]
