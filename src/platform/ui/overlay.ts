import type { ReactNode } from 'react'
import { backHandler } from './backHandler'

/** What lies above the screens: dialogs, sheets and pickers, oldest first. `UiHost` draws them. */
export interface Overlay {
  key: number
  content: ReactNode
  leaving: boolean
}

let overlays: readonly Overlay[] = []
let lastKey = 0
const listeners = new Set<() => void>()

function set(next: readonly Overlay[]): void {
  overlays = next
  for (const listener of [...listeners]) listener()
}

export const overlayStore = {
  get: () => overlays,
  subscribe(listener: () => void): () => void {
    listeners.add(listener)
    return () => listeners.delete(listener)
  },
}

/** As long as the closing animation in `css.ts`. */
const LEAVE_MILLIS = 180

/**
 * Shows a dialog and gives its one answer. The dialog may call `answer` as often as it likes (a double tap, a press while it is already closing):
 * only the first counts.
 */
export function ask<T>(
  draw: (answer: (value: T) => void) => ReactNode,
  onBack: (answer: (value: T) => void) => void,
): Promise<T> {
  return new Promise((resolve) => {
    let answered = false
    const answer = (value: T) => {
      if (answered) return
      answered = true
      removeBack()
      set(overlays.map((each) => (each.key === key ? { ...each, leaving: true } : each)))
      setTimeout(() => set(overlays.filter((each) => each.key !== key)), LEAVE_MILLIS)
      resolve(value)
    }
    const key = ++lastKey
    // a dialog is on top of everything: Escape and Back belong to it, also when it can't be dismissed
    const removeBack = backHandler.add(() => {
      onBack(answer)
      return true
    })
    set([...overlays, { key, leaving: false, content: draw(answer) }])
  })
}
