/** On a wide screen the app is a column within the browser's window. To the screens, that column is the window. */
import { useMemo } from 'react'
import { useWindowDimensions as useBrowserWindow } from 'react-native'
import { toNode, type ViewHandle } from './capture'

export function useWindowDimensions(): { width: number; height: number } {
  const { width, height } = useBrowserWindow()
  return useMemo(() => ({ width: Math.min(width, document.body.clientWidth), height }), [width, height])
}

/** How far a view is from the app's upper and right edges, for what is laid over the app beside it. */
export function measureInApp(view: ViewHandle): { top: number; right: number } | null {
  const box = toNode(view)?.getBoundingClientRect()
  const app = document.body.getBoundingClientRect()
  return box ? { top: box.top - app.top, right: app.right - box.right } : null
}
