/** A host view, as its reference gives it. */
export type ViewHandle = unknown

export const toNode = (view: ViewHandle): HTMLElement | null => {
  const node = view && typeof view === 'object' && 'current' in view ? view.current : view
  return node instanceof HTMLElement ? node : null
}

/** Size of a view; nothing when it isn't shown. */
export function measure(view: ViewHandle): { width: number; height: number } | null {
  const { offsetWidth: width = 0, offsetHeight: height = 0 } = toNode(view) ?? {}
  return width > 0 && height > 0 ? { width, height } : null
}

/** Where a view lies in the content of a scroll view, at any depth; nothing when it isn't in there. */
export function spanInScrollView(view: ViewHandle, scrollView: ViewHandle): { y: number; height: number } | null {
  const [node, frame] = [toNode(view), toNode(scrollView)]
  if (!node || !frame?.contains(node)) return null
  const { height, top } = node.getBoundingClientRect()
  return { y: top - frame.getBoundingClientRect().top + frame.scrollTop, height }
}

export function isDescendant(view: ViewHandle, ancestor: ViewHandle): boolean {
  return toNode(ancestor)?.contains(toNode(view)) ?? false
}

/** Draws a view as a PNG, fonts and pictures included, also when it lies outside the visible part. The address lives until `releaseCapture`. */
export async function captureView(view: ViewHandle): Promise<string> {
  const node = toNode(view)
  const size = measure(view)
  if (!node || !size) throw new Error('the view to capture is not shown')
  const { domToBlob } = await import('modern-screenshot')
  const blob = await domToBlob(node, {
    ...size,
    scale: Math.max(2, Math.min(3, window.devicePixelRatio)),
    type: 'image/png',
    // the place of the view on the page is no part of its picture
    style: { position: 'relative', inset: 'auto', margin: '0', transform: 'none', visibility: 'visible' },
  })
  if (!blob) throw new Error('the view could not be drawn')
  return URL.createObjectURL(blob)
}

export function releaseCapture(uri: string): void {
  URL.revokeObjectURL(uri)
}
