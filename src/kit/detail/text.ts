import type { TextStyle } from '~/platform/ui'
import type { Ui } from '~/ui/uiConfig'

/** The two voices of rows and cards. */
export const sans = (ui: Ui, fontSize: number): TextStyle => ({
  color: ui.color.kuviBlueWhite,
  fontFamily: ui.fontFamily.sansSerif,
  fontSize,
})
export const serif = (ui: Ui, fontSize: number): TextStyle => ({
  color: ui.color.kuviBlueWhite,
  fontFamily: ui.fontFamily.serifLt,
  fontSize,
})
