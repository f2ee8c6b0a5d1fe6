import { createContext, type ReactNode, useContext, useSyncExternalStore } from 'react'

export interface SafeAreaInsets {
  top: number
  right: number
  bottom: number
  left: number
}

export const noInsets: SafeAreaInsets = { top: 0, right: 0, bottom: 0, left: 0 }

let insets = noInsets
let probe: HTMLElement | undefined
const listeners = new Set<() => void>()

/** The system tells the room of its notch and home bar only to style sheets: an invisible element passes it on. */
function measure(): SafeAreaInsets {
  if (!probe) {
    probe = document.createElement('div')
    const padding = ['top', 'right', 'bottom', 'left'].map((edge) => `env(safe-area-inset-${edge}, 0px)`).join(' ')
    probe.style.cssText = `position:fixed;visibility:hidden;pointer-events:none;padding:${padding}`
    document.body.append(probe)
  }
  const { paddingTop, paddingRight, paddingBottom, paddingLeft } = getComputedStyle(probe)
  return {
    top: parseFloat(paddingTop),
    right: parseFloat(paddingRight),
    bottom: parseFloat(paddingBottom),
    left: parseFloat(paddingLeft),
  }
}

function update(): void {
  const next = measure()
  // the same object while nothing changed: every screen reads it
  if (
    next.top === insets.top &&
    next.right === insets.right &&
    next.bottom === insets.bottom &&
    next.left === insets.left
  )
    return
  insets = next
  for (const listener of [...listeners]) listener()
}

function subscribe(listener: () => void): () => void {
  if (listeners.size === 0) {
    window.addEventListener('resize', update)
    update()
  }
  listeners.add(listener)
  return () => {
    listeners.delete(listener)
    if (listeners.size === 0) window.removeEventListener('resize', update)
  }
}

const InsetsContext = createContext<SafeAreaInsets | null>(null)

/** What the phone's notch, rounded corners and home bar cover at each edge. */
export function useSafeAreaInsets(): SafeAreaInsets {
  const device = useSyncExternalStore(
    subscribe,
    () => insets,
    () => noInsets,
  )
  return useContext(InsetsContext) ?? device
}

/** Gives the screens below other insets than the device's, e.g. inside a frame that already keeps clear of them. */
export function SafeAreaProvider({ insets: given, children }: { insets?: SafeAreaInsets; children?: ReactNode }) {
  return <InsetsContext value={given ?? null}>{children}</InsetsContext>
}
