import type { ImageStyle, StyleProp, TextStyle, ViewStyle } from '~/platform/ui'
import { plat } from './uiConfig'

/** Feedback settings that the touchables read from their style. */
export interface TouchStyle {
  touchBorderless?: boolean
  touchBorderlessIos?: boolean
  touchColor?: string
  touchForeground?: boolean
}
/** Everything that the composite controls take in their one `style`. */
export type AnyStyle = ViewStyle & TextStyle & Omit<ImageStyle, keyof ViewStyle> & TouchStyle
export type Style = StyleProp<AnyStyle>

const sides = ['End', 'Left', 'Right', 'Start', 'Bottom', 'Top']
const corners = ['Bottom', 'Top'].flatMap((edge) => ['End', 'Left', 'Right', 'Start'].map((side) => edge + side))
const spacing = (name: string) => [name, ...[...sides, 'Horizontal', 'Vertical'].map((side) => name + side)]

const simple = {
  bg: [
    'backfaceVisibility',
    'backgroundColor',
    'elevation',
    'opacity',
    'shadowColor',
    'shadowOffset',
    'shadowOpacity',
    'shadowRadius',
  ],
  borderAppearance: [
    'borderStyle',
    'borderColor',
    'borderWidth',
    ...sides.flatMap((side) => [`border${side}Color`, `border${side}Width`]),
  ],
  borderRadius: ['borderRadius', ...corners.map((corner) => `border${corner}Radius`)],
  flexAll: ['flex', 'flexGrow', 'flexShrink'],
  image: ['resizeMode', 'tintColor', 'overlayColor'],
  layoutInner: [
    'alignContent',
    'alignItems',
    'aspectRatio',
    'direction',
    'flexDirection',
    'flexWrap',
    'justifyContent',
    'overflow',
  ],
  layoutOuter:
    'alignSelf bottom display end left flex flexBasis flexGrow flexShrink position right start top zIndex'.split(' '),
  margin: spacing('margin'),
  padding: spacing('padding'),
  size: ['height', 'minHeight', 'minWidth', 'maxHeight', 'maxWidth', 'width'],
  text: (
    'color fontFamily fontSize fontStyle fontWeight fontVariant includeFontPadding letterSpacing lineHeight textDecorationColor ' +
    'textDecorationLine textDecorationStyle textAlign textAlignVertical textShadowColor textShadowOffset textShadowRadius textTransform ' +
    'writingDirection'
  ).split(' '),
  touch: ['touchBorderless', 'touchBorderlessIos', 'touchColor', 'touchForeground'],
}
const groups = {
  ...simple,
  border: [...simple.borderAppearance, ...simple.borderRadius],
  inner: [
    ...simple.borderRadius,
    ...simple.image,
    ...simple.layoutInner,
    ...simple.padding,
    ...simple.size,
    ...simple.text,
  ],
  layout: [...simple.layoutInner, ...simple.layoutOuter],
  outer: [
    ...simple.bg,
    ...simple.borderAppearance,
    ...simple.borderRadius,
    ...simple.layoutOuter,
    ...simple.margin,
    ...simple.size,
  ],
}
export type StyleGroup = keyof typeof groups
/** A group, or a single property. */
export type StyleName = StyleGroup | keyof AnyStyle
type Names = readonly (StyleName | readonly StyleName[])[]

type Flat = Record<string, unknown>
/** Made once: nearly every view that is drawn asks for a group. */
const sets = new Map<string, ReadonlySet<string>>()
function toSet(names: Names): ReadonlySet<string> {
  const key = names.join()
  let set = sets.get(key)
  if (!set) {
    set = new Set(names.flat().flatMap((name): readonly string[] => groups[name as StyleGroup] ?? [name as string]))
    sets.set(key, set)
  }
  return set
}

function filter(style: Flat, keep: (name: string) => boolean): Flat {
  const kept: Flat = {}
  for (const name of Object.keys(style)) if (keep(name)) kept[name] = style[name]
  return kept
}

/** One map of a style or of lists of styles nested to any depth; later entries win. */
export function flattenStyle(style: unknown): AnyStyle | undefined {
  if (!style) return undefined
  if (!Array.isArray(style)) return style as AnyStyle
  return Object.assign({}, ...style.map(flattenStyle)) as AnyStyle
}

const filterEach = (style: unknown, keep: (name: string) => boolean): AnyStyle | undefined => {
  if (!style) return undefined
  const filtered = Array.isArray(style) ? style.map((item) => filterEach(item, keep)) : filter(style as Flat, keep)
  return flattenStyle(filtered)
}

export function pickStyle(style: unknown, ...names: Names): AnyStyle | undefined {
  const set = toSet(names)
  return filterEach(style, (name) => set.has(name))
}

export function omitStyle(style: unknown, ...names: Names): AnyStyle | undefined {
  const set = toSet(names)
  return filterEach(style, (name) => !set.has(name))
}

/** The named properties, and the rest. */
export function partitionStyle(style: unknown, ...names: Names): [AnyStyle, AnyStyle] {
  const set = toSet(names)
  const flat = (flattenStyle(style) ?? {}) as Flat
  return [filter(flat, (name) => set.has(name)) as AnyStyle, filter(flat, (name) => !set.has(name)) as AnyStyle]
}

const shown = { display: 'flex' } as const
const hidden = plat({ display: 'none' } as const, { display: 'none', position: 'relative' } as const)
/** Last in a view's style: hides it while it stays mounted and keeps its state. */
export const setDisplay = (show: unknown): ViewStyle => (show ? shown : hidden)

/** @public */
export const hackBorderRadius = (radius: number, on: unknown): number => (on ? radius : 0)
