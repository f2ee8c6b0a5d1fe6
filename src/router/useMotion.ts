import type { StackNavigationOptions } from '@react-navigation/stack'
import { useEffect, useState } from 'react'
import { AccessibilityInfo } from '~/platform/ui'

const still: StackNavigationOptions = { animation: 'none' }

/** Options for people who asked their phone for less motion: screens come and go at once. */
export const useMotion = (): StackNavigationOptions | undefined => (useReducedMotion() ? still : undefined)

export function useReducedMotion(): boolean {
  const [isReduced, setReduced] = useState(false)
  useEffect(() => {
    void AccessibilityInfo.isReduceMotionEnabled().then(setReduced)
    const subscription = AccessibilityInfo.addEventListener('reduceMotionChanged', setReduced)
    return () => subscription.remove()
  }, [])
  return isReduced
}
