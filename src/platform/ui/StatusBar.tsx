import { useEffect } from 'react'

export interface StatusBarProps {
  backgroundColor?: string | undefined
  barStyle?: 'default' | 'light-content' | 'dark-content' | undefined
  hidden?: boolean | undefined
  animated?: boolean | undefined
  translucent?: boolean | undefined
}

const mounted: StatusBarProps[] = []

function apply(): void {
  const color = mounted.at(-1)?.backgroundColor
  if (!color) return
  let meta = document.querySelector<HTMLMetaElement>('meta[name="theme-color"]:not([media])')
  if (!meta) {
    meta = document.head.appendChild(document.createElement('meta'))
    meta.name = 'theme-color'
  }
  meta.content = color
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
