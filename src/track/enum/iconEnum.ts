import type { Icons } from '~/static'
import type { ColorKey } from '~/ui/palette'
import type { Ui } from '~/ui/uiConfig'
import { assert } from '~/util/assert'
import { Enum, EnumItem, type EnumOf } from '~/util/enum'
import { getImageProps } from '../getImageProps'
import type { ImageLayer, ImagePropsOptions } from '../types'

interface Attributes extends Icons {
  /** The name shown; the key when left out. */
  label?: string
  /** Tints the icon's background; without it, only the caller's options do. */
  colorKey?: ColorKey
}

/** A choice that is shown by a name and a three-layer icon. */
export class IconItem extends EnumItem {
  readonly label: string
  declare readonly colorKey?: ColorKey
  declare readonly baseIcon: Icons['baseIcon']
  declare readonly bgIcon: Icons['bgIcon']
  declare readonly outlineIcon: Icons['outlineIcon']

  constructor(key: string, attributes?: Partial<Attributes>) {
    super(key, attributes)
    this.label = attributes?.label ?? key
    // pickers hand it around as a plain function
    this.getImageProps = this.getImageProps.bind(this)
  }

  getImageProps(ui: Ui, options?: ImagePropsOptions): ImageLayer[] {
    return getImageProps(this, ui, options)
  }
}

/** An enumeration of such choices, from a table of key → attributes. */
export const iconEnum = <A extends Attributes>(table: { readonly [key: string]: A }): EnumOf<IconItem & A> =>
  toEnum(table, IconItem) as EnumOf<IconItem & A>

export function toEnum<I extends EnumItem>(
  table: { readonly [key: string]: object },
  ItemClass: new (key: string, attributes?: object) => I,
): EnumOf<I> {
  const keys = Object.entries(table).map(([key, attributes]) => ({ [key]: attributes }))
  return Enum.fromEnumItemClass<I>(Enum.createEnumItemClass(keys, ItemClass))
}

/** A choice that can be stored but not shown, or the other way round, would lose what people enter: better not to start. */
export function assertSameKeyz(shown: EnumOf<unknown>, stored: EnumOf<unknown>, name: string): void {
  assert(shown.allKeyz.join() === stored.allKeyz.join(), `${name} != commons.${name}`)
}
