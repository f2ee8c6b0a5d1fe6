import { type LayeredName, layers } from '~/static'
import { getImageProps } from '~/track/getImageProps'
import type { ColorKey } from '~/ui/palette'
import type { Ui } from '~/ui/uiConfig'

/** The three layers of the picture of that name, its ground in that colour. */
export const layeredIcon = (name: LayeredName, colorKey: ColorKey, ui: Ui) =>
  getImageProps({ ...layers(name), colorKey }, ui)
