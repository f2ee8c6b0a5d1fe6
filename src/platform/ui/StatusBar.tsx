import { useEffect } from 'react'

export interface StatusBarProps {
  backgroundColor?: string
  barStyle?: 'default' | 'light-content' | 'dark-content'
  hidden?: boolean
  animated?: boolean
  translucent?: boolean
}

const mounted: StatusBarProps[] = []

function apply(): void {
  const color = mounted.at(-1)?.backgroundColor
  if (color) document.querySelector('meta[name="theme-color"]')?.setAttribute('content', color)
}

/** Colours the phone's status bar through the page's theme colour; the one mounted last counts. The browser picks the colour of its signs itself. */
export function StatusBar({ backgroundColor }: StatusBarProps): null {
  useEffect(() => {
    const mine = { backgroundColor }
    mounted.push(mine)
    apply()
    return () => {
      mounted.splice(mounted.indexOf(mine), 1)
      apply()
    }
  }, [backgroundColor])
  return null
}
