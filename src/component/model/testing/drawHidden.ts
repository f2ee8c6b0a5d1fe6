/*
 * Gives React's DOM renderer just enough of a window, document and element to run a node, and
 * hands back `draw` for the next node and `end` to unmount.
 */
import type { ReactNode } from 'react'
import { createRoot } from 'react-dom/client'

/** For tests: runs components that draw nothing, without a browser. */
export function drawHidden(node: ReactNode) {
  // These globals stay after `end`.
  Object.assign(globalThis, { window: globalThis, HTMLIFrameElement: class {} })
  const ignore = () => undefined
  const ownerDocument = { nodeType: 9, addEventListener: ignore, activeElement: null, defaultView: globalThis }
  const place = {
    nodeType: 1,
    nodeName: 'DIV',
    tagName: 'DIV',
    ownerDocument,
    addEventListener: ignore,
    textContent: '',
  }
  const root = createRoot(place as unknown as Element)
  root.render(node)
  return { draw: (next: ReactNode) => root.render(next), end: () => root.unmount() }
}
