/**
 * Keeps the focus out of what is covered, until the function that it gives is called. That becomes `inert` only when the focus is on its
 * way there: each change of it has the browser style and paint all of it anew, and a finger is stopped by the cover anyway.
 */
export function keepFocusOut(covered: readonly Element[], takeFocusBack: () => void): () => void {
  let shut: Element[] = []
  const shutAll = () => {
    const open = covered.filter((each) => !each.hasAttribute('inert'))
    for (const each of open) each.toggleAttribute('inert', true)
    shut = [...shut, ...open]
  }
  const onFocus = ({ target }: FocusEvent) => {
    if (!covered.some((each) => each.contains(target as Node))) return
    shutAll()
    takeFocusBack()
  }
  // the control that was pressed has the focus for a moment still
  const onKey = (event: KeyboardEvent) => {
    if (event.key === 'Tab') shutAll()
    else if (/^(Enter| )$/.test(event.key) && covered.some((each) => each.contains(document.activeElement))) {
      event.preventDefault()
      event.stopImmediatePropagation()
    }
  }
  const watching = new AbortController()
  const options = { capture: true, signal: watching.signal }
  addEventListener('keydown', onKey, options)
  addEventListener('focusin', onFocus, options)
  return () => {
    watching.abort()
    for (const each of shut) each.toggleAttribute('inert', false)
  }
}
