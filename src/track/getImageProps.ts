/*
 * Turns an icon's description into images to be drawn on top of each other, merging the icon's own
 * tints and styles with the caller's.
 */
import type { IconColorKey } from '~/ui/palette'
import type { Ui } from '~/ui/uiConfig'
import { assert } from '~/util/assert'
import type { IconSpec, ImageLayer, ImagePropsOptions } from './types'

export type { ImagePropsOptions }

/** The three tinted layers of an icon in drawing order: base, background, outline. */
export function getImageProps(spec: Partial<IconSpec>, ui: Ui, options: ImagePropsOptions = {}): ImageLayer[] {
  const { baseIcon, bgIcon, outlineIcon } = spec
  assert(baseIcon && bgIcon && outlineIcon, 'icons must have {baseIcon, bgIcon, outlineIcon}')
  const color = options.uiColor ?? ui.color
  const tint = (name: 'baseTintColorKey' | 'bgTintColorKey' | 'outlineTintColorKey', otherwise?: IconColorKey) => {
    // The caller's choice wins over the icon's own, which wins over the default. A background
    // without any of them stays untinted.
    const key = options[name] ?? spec[name] ?? otherwise
    assert(key === undefined || typeof key === 'string', `${name} must be a string`)
    return { tintColor: key === undefined ? undefined : color[key] }
  }
  // In a style array later entries win, so the caller's style can override the icon's and even the
  // tint.
  return [
    { source: baseIcon, style: [tint('baseTintColorKey', 'whiteSurface'), spec.baseStyle, options.baseStyle] },
    { source: bgIcon, style: [tint('bgTintColorKey', spec.colorKey), spec.bgStyle, options.bgStyle] },
    {
      source: outlineIcon,
      style: [tint('outlineTintColorKey', 'uiGraphicOutline'), spec.outlineStyle, options.outlineStyle],
    },
  ]
}
