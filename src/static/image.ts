import { pictures } from './generated/pictures'

/** A named picture of the app: vector paths, drawn in one colour that the style's `tintColor` sets. */
export interface ImageSource {
  readonly name: string
  readonly width: number
  readonly height: number
  /** The inner part of an SVG, drawn in `currentColor` unless a shape brings its own colour. */
  readonly svg: string
}

/** The picture of that name, without folder "static/": `image('section/sectionicon_diaperbase')`. `npm run icons` makes them and fails when one is missing. */
export function image(name: string): ImageSource {
  return pictures[name] ?? missing(name)
}

// an unknown name can only come from a new literal that the pictures were not built for yet; an empty picture keeps the screen usable
const missing = (name: string): ImageSource => ({ name, width: 24, height: 24, svg: '' })
