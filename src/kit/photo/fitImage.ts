import type { Size } from '~/util/size'

/** The size in which a picture fits into a box, or into a square. It never grows, and keeps its shape. */
export function fitImage(size: Size, bound: number | Partial<Size>): Size
export function fitImage(size: Size | null | undefined, bound: number | Partial<Size>): Size | null | undefined
export function fitImage(size: Size | null | undefined, bound: number | Partial<Size>): Size | null | undefined {
  if (!size) return size
  const { height = 1024, width = 1024 } = typeof bound === 'number' ? { height: bound, width: bound } : bound
  const tooHigh = size.height / height
  const tooWide = size.width / width
  if (tooHigh <= 1 && tooWide <= 1) return size
  return tooHigh > tooWide ? { height, width: size.width / tooHigh } : { height: size.height / tooWide, width }
}
