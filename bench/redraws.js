// Runs in the measured page before the app and counts what is drawn: the components that React runs, and the changes of the document.
const none = () => ({ components: 0, digits: 0, others: 0 })
let counted = none()

/** React's mark on a component that it has run. */
const PERFORMED_WORK = 1
function countComponents(fiber) {
  if (fiber.flags & PERFORMED_WORK) counted.components++
  // what React has skipped keeps its children, and they their old marks
  if (fiber.child === fiber.alternate?.child) return
  for (let child = fiber.child; child; child = child.sibling) countComponents(child)
}
globalThis.__REACT_DEVTOOLS_GLOBAL_HOOK__ = {
  supportsFiber: true,
  inject: () => 1,
  onCommitFiberRoot: (_, root) => countComponents(root.current),
}

/** A text with a figure in it, or the length of a bar on the timer's card. */
const isFigure = ({ attributeName, target }) =>
  attributeName
    ? attributeName === 'style' && target.closest('[data-testid="section_SLEEP"]')
    : !target.firstElementChild && /\d/.test(target.textContent)
new MutationObserver((changes) => {
  // the head takes the links of the screens that are still loading, and shows nothing
  for (const change of changes) if (change.target !== document.head) counted[isFigure(change) ? 'digits' : 'others']++
}).observe(document, { attributes: true, characterData: true, childList: true, subtree: true })

globalThis.redraws = {
  /** What was drawn since the last call. */
  take() {
    const taken = counted
    counted = none()
    return taken
  },
  /** Tells the page that it is hidden, which a browser without a window never does. Its timers stay at full speed. */
  hide() {
    Object.defineProperties(document, { hidden: { value: true }, visibilityState: { value: 'hidden' } })
    document.dispatchEvent(new Event('visibilitychange'))
  },
}
