import type { KeyboardEvent } from 'react'

const steps: { readonly [key: string]: number | undefined } = {
  ArrowDown: 1,
  ArrowLeft: -1,
  ArrowRight: 1,
  ArrowUp: -1,
}

/**
 * For the `radiogroup` around choices side by side: the arrows choose the next or the one before, as in the browser's own. Such a
 * group is one stop for Tab, at what is chosen.
 */
export function chooseByArrows(event: KeyboardEvent<HTMLElement>): void {
  const step = steps[event.key]
  if (!step) return
  const radios = [...event.currentTarget.querySelectorAll<HTMLElement>('[role="radio"]')]
  const at = radios.indexOf(document.activeElement as HTMLElement)
  const next = radios[(at + step + radios.length) % radios.length]
  event.preventDefault()
  next?.focus()
  next?.click()
}

/** The place of the one among them that Tab reaches. */
export const radioStop = (isChosen: readonly boolean[]): number => Math.max(0, isChosen.indexOf(true))
