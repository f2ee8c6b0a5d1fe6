import { pictures } from './generated/pictures'
import type { PictureData } from './PictureData'

/** A named picture of the app: vector shapes, drawn in one colour that the style's `tintColor` sets. */
export interface ImageSource {
  readonly name: string
  readonly width: number
  readonly height: number
  /** The inner part of an SVG of that size, drawn in `currentColor`. */
  readonly svg: string
}

/** A picture in three layers, drawn over one another, each in a colour of its own. */
export interface Icons {
  baseIcon: ImageSource
  bgIcon: ImageSource
  outlineIcon: ImageSource
}

const MARGIN = 1
const SIZE = 24 + 2 * MARGIN
const cache = new Map<string, ImageSource>()

/** The picture of that name. `npm run icons` makes them and fails when the code names one that doesn't exist. */
export function image(name: string, data: PictureData = pictures): ImageSource {
  const known = cache.get(name)
  if (known) return known
  const made = { name, width: SIZE, height: SIZE, svg: draw(name, data) }
  if (made.svg) cache.set(name, made)
  return made
}

/** A picture that `npm run icons` has made. */
export type LayeredName = keyof typeof pictures.names.layered

/** The three layers of the picture of that name. */
export const layers = (name: LayeredName): Icons => ({
  baseIcon: image(`${name}base`),
  bgIcon: image(`${name}bg`),
  outlineIcon: image(`${name}outline`),
})

function draw(name: string, { names, sources }: PictureData): string {
  const [, layeredName = name, layer] = /^(.*?)(base|bg|outline)$/.exec(name) ?? []
  const source =
    sources[names.layered[layeredName] ?? names.single[name] ?? names.solid[name] ?? names.shaded[name] ?? '']
  if (!source) return ''
  const scale = 24 / (source.size ?? 24)
  const place = (shift: number) =>
    `translate(${MARGIN + shift} ${MARGIN + shift})${scale === 1 ? '' : ` scale(${scale})`}`
  const lines = (width: number) =>
    `<g transform="${place(0)}" fill="none" style="stroke:var(--outline,currentColor)" stroke-width="${width / scale}" stroke-linecap="round" stroke-linejoin="round">${source.line}</g>`
  // the tint lies a little off its outline, as in a hand print
  if (layer === 'bg') return `<g transform="${place(1)}" fill="currentColor">${source.fill}</g>`
  if (layer === 'base') return `<g transform="${place(0)}" fill="currentColor">${source.fill}</g>`
  if (layer === 'outline') return lines(1.4)
  const opacity = names.solid[name] ? 1 : names.shaded[name] ? 0.55 : 0
  return opacity
    ? `<g transform="${place(0)}" fill="currentColor" fill-opacity="${opacity}">${source.fill}</g>${lines(1.4)}`
    : lines(1.8)
}
