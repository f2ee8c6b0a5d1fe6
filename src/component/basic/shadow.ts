import type { ViewStyle } from '~/platform/ui'
import type { Ui } from '~/ui/uiConfig'

/** A soft shadow below something that floats. */
export const shadow = (ui: Ui, opacity: number, offset = 3, radius = 6): ViewStyle => {
  const alpha = Math.round(opacity * 255)
    .toString(16)
    .padStart(2, '0')
  return { boxShadow: `0 ${offset}px ${2 * radius}px ${ui.color.uiShadow.slice(0, 7)}${alpha}` } as ViewStyle
}

/** Around what lies in a well: at night that has the ground of the page. */
export const nightEdge = (ui: Ui): ViewStyle | null =>
  ui.config.dark ? ({ boxShadow: `inset 0 0 0 1px ${ui.color.whiteSurface2}` } as ViewStyle) : null
