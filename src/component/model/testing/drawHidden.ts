import { act, createElement, type ReactNode } from 'react'
import { createRoot } from 'react-dom/client'

/** For tests: runs components that draw nothing, without a browser. */
export async function drawHidden(node: ReactNode) {
  const globals = globalThis as { window?: unknown; IS_REACT_ACT_ENVIRONMENT?: boolean }
  globals.window ??= Object.assign(globalThis, { HTMLIFrameElement: class {} })
  globals.IS_REACT_ACT_ENVIRONMENT = true
  const page = { nodeType: 9, addEventListener: () => undefined, removeEventListener: () => undefined, activeElement: null, defaultView: globalThis }
  const place = {
    nodeType: 1,
    tagName: 'DIV',
    nodeName: 'DIV',
    namespaceURI: 'http://www.w3.org/1999/xhtml',
    ownerDocument: page,
    addEventListener: () => undefined,
    textContent: '',
  }
  const root = createRoot(place as unknown as Element)
  const draw = (next: ReactNode) => act(async () => root.render(next))
  await draw(node)
  return { draw, end: () => act(async () => root.unmount()) }
}
