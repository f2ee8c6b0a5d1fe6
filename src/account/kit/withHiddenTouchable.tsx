import { type ComponentType, useState } from 'react'

interface Hidden {
  /** Called once the count is reached. */
  onPress: () => unknown
  pressCount?: number
  /** A pause this long starts the count again. */
  timeoutMs?: number
}

/** Makes a control act only on the last of several quick presses; the ones before show nothing. */
export function withHiddenTouchable<P extends { onPress?: () => unknown }>(
  Component: ComponentType<P>,
): ComponentType<P & Hidden> {
  return function WithHiddenTouchable({ pressCount, timeoutMs, ...props }: P & Hidden) {
    const [press] = useState(createPressCounter)
    const { onPress } = props
    return <Component {...(props as P)} onPress={() => press(pressCount, timeoutMs) && onPress()} />
  }
}

/** Gives what counts one press, and answers whether it was the last. */
export function createPressCounter(): (pressCount?: number, timeoutMs?: number) => boolean {
  let count = 0
  let reset: ReturnType<typeof setTimeout> | undefined
  return (pressCount, timeoutMs) => {
    clearTimeout(reset)
    count = (count + 1) % (pressCount || 7)
    if (count === 0) return true
    reset = setTimeout(() => {
      count = 0
    }, timeoutMs || 10_000)
    return false
  }
}
