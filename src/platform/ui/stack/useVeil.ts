import { type RefObject, useLayoutEffect, useRef } from 'react'
import { glide, WAY_IN, WAY_OUT } from './motion'

const DIM = '0.45'

/**
 * Those of all open sheets, the uppermost last, which alone is seen. So where a sheet gives way to another, as a choice does to its
 * editor, one fades out while the other fades in, and the screen beneath stays as dim as it is.
 */
const veils: HTMLElement[] = []

/** What a sheet lays over the screen beneath. */
export function useVeil(isOpen: boolean, isAnimated: boolean): RefObject<HTMLDivElement | null> {
  const ref = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => {
    const veil = ref.current
    if (!veil || !isOpen) return
    const fade = (each: HTMLElement | undefined, to: string, way: typeof WAY_IN) => {
      if (!each || each.style.opacity === to) return
      if (isAnimated) glide(each, 'opacity', [each.style.opacity, to], way)
      each.style.opacity = to
    }
    fade(veils.at(-1), '0', WAY_IN)
    fade(veil, DIM, WAY_IN)
    veils.push(veil)
    return () => {
      veils.splice(veils.indexOf(veil), 1)
      fade(veil, '0', WAY_OUT)
      fade(veils.at(-1), DIM, WAY_OUT)
    }
  }, [isAnimated, isOpen])
  return ref
}
