import { type RefObject, useLayoutEffect, useRef } from 'react'
import { toNode } from './capture'

const SHARE = '--ui-fit'

/** The font, with a size that follows `useFitWidth`. */
export const fitted = (font: { fontSize?: string }): object => ({
  ...font,
  fontSize: `calc(${font.fontSize ?? '1em'} * var(${SHARE}, 1))`,
})

/** Keeps a text of one line small enough for its box. It is measured: "WWW" takes three times the room of "iii". */
export function useFitWidth(text: RefObject<unknown>): void {
  const measured = useRef<string | null>(null)
  useLayoutEffect(() => {
    const node = toNode(text)
    // measuring lays the whole page out, and most drawings bring the same text
    if (!node || node.textContent === measured.current) return
    measured.current = node.textContent
    shrink(node)
  })
  useLayoutEffect(() => {
    const node = toNode(text)
    if (!node?.parentElement) return
    let frame = 0
    // a size that changes while observers are being told is reported as an error of the page
    const refit = () => {
      cancelAnimationFrame(frame)
      frame = requestAnimationFrame(() => shrink(node))
    }
    const observer = new ResizeObserver(refit)
    observer.observe(node.parentElement)
    document.fonts.addEventListener('loadingdone', refit)
    return () => {
      cancelAnimationFrame(frame)
      observer.disconnect()
      document.fonts.removeEventListener('loadingdone', refit)
    }
  }, [text])
}

function shrink(node: HTMLElement): void {
  node.style.removeProperty(SHARE)
  const { paddingLeft, paddingRight } = getComputedStyle(node)
  const room = node.getBoundingClientRect().width - Number.parseFloat(paddingLeft) - Number.parseFloat(paddingRight)
  const letters = document.createRange()
  letters.selectNodeContents(node)
  // smaller letters are set a little wider, so once may not be enough
  for (let round = 0, share = 1; round < 3 && room > 1; round++) {
    const { width } = letters.getBoundingClientRect()
    if (width <= room + 0.05) return
    share *= (room - 1) / width
    node.style.setProperty(SHARE, String(share))
  }
}
