import { useEffect, useRef, useState } from 'react'
import { backHandler, wrapperOf } from '~/platform/ui'
import type { ScreenPagerProps } from './ScreenSheet'

type Given = Required<ScreenPagerProps>

/** Keeps which page of a sheet is open. The phone's back key closes the page first, and only then the sheet. */
export function useScreenPager(): Given {
  const [screenPagerKey, onChangeScreenPagerKey] = useState<string | null>(null)
  const isOpen = useRef(false)
  isOpen.current = screenPagerKey !== null
  useEffect(
    () =>
      backHandler.add(() => {
        if (!isOpen.current) return false
        onChangeScreenPagerKey(null)
        return true
      }),
    [],
  )
  return { onChangeScreenPagerKey, screenPagerKey }
}

/** @public */
export const withScreenPagerState = wrapperOf(useScreenPager)
