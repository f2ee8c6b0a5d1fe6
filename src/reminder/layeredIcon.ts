import { image } from '~/static'
import { getImageProps } from '~/track/getImageProps'
import type { ColorKey } from '~/ui/palette'
import type { Ui } from '~/ui/uiConfig'

/** The three layers of the picture of that name, its ground in that colour. */
export const layeredIcon = (name: string, colorKey: ColorKey, ui: Ui) =>
  getImageProps(
    { baseIcon: image(`${name}base`), bgIcon: image(`${name}bg`), colorKey, outlineIcon: image(`${name}outline`) },
    ui,
  )
