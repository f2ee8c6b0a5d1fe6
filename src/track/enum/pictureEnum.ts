import type { ImageStyle } from '~/platform/ui'
import type { ImageSource } from '~/static'
import type { ColorKey } from '~/ui/palette'
import { EnumItem, type EnumOf } from '~/util/enum'
import { sortBy } from '~/util/list'
import { toEnum } from './iconEnum'

interface Attributes {
  label: string
  /** Tints the picture. */
  colorKey?: ColorKey
  imageSource: ImageSource
  imageStyle: ImageStyle
  /** Place on the screen; the order of keys is the stored one. */
  ord?: number
}

/** A choice that is shown by a single picture of its own size. */
export type PictureItem = EnumItem & Readonly<Attributes>

export function pictureEnum<A extends Attributes>(table: {
  readonly [key: string]: A
}): EnumOf<PictureItem & A> & { readonly allOrd: readonly (PictureItem & A)[] } {
  const result = toEnum(table, EnumItem as new (key: string, attributes?: object) => PictureItem & A)
  return { ...result, allOrd: sortBy(result.all, ({ key, ord }) => [ord, key]) }
}
