import type { ReactNode } from 'react'
import { Box, BoxText } from '~/platform/ui'
import type { ColorKey } from '~/ui/palette'
import { fontFamily, type Ui, uiStyle, useUi } from '~/ui/uiConfig'

export const DayHeaderSize = { dayHeight: 66, monthHeight: 21, graphMarginVertical: 2 } as const

interface Props {
  /** The small line: a weekday. */
  day?: string
  /** The large line: a day of the month. */
  date?: string
  today?: boolean
  todayColorKey?: ColorKey
  selected?: boolean
  /** False: the frame of the selection is open below, where the column's own goes on. */
  selectHeaderOnly?: boolean
  showDot?: boolean
  dayHeight?: number
  /** In the place of `day` and `date`. */
  children?: ReactNode
}

/** The box above a column. Screen readers pass it over: whoever makes it pressable names it. */
export function DayHeader({ day, date, today, selected, selectHeaderOnly = true, showDot, children, ...props }: Props) {
  const ui = useUi()
  const { color } = ui
  const text = { color: color[headerTextColorKey(ui, today)], maxFontSizeMultiplier: 1.4 }
  const frame = selected ? color.kuviBlueLight : color.transparent
  const bottom = color[selected ? (selectHeaderOnly ? 'kuviBlueLight' : 'transparent') : 'grayLight']
  return (
    <Box
      aria-hidden
      style={{
        ...box,
        height: props.dayHeight ?? DayHeaderSize.dayHeight,
        backgroundColor: today ? color[props.todayColorKey ?? 'kuviBlueBrightKuviBlue'] : undefined,
        borderColor: `${frame} ${frame} ${bottom}`,
      }}
    >
      {showDot && <Box style={{ ...dot, backgroundColor: color.softBlue }} />}
      {children ?? (
        <>
          <BoxText {...text} font={bold} size={10}>
            {day}
          </BoxText>
          <BoxText {...text} font={uiStyle.actionText} size={14}>
            {date}
          </BoxText>
        </>
      )}
    </Box>
  )
}

export const headerTextColorKey = (ui: Ui, today: boolean | undefined): ColorKey =>
  today && !ui.config.dark ? 'whiteSurface' : 'kuviBlueWhite'

const box = {
  position: 'relative',
  flexShrink: 0,
  borderWidth: 1,
  alignItems: 'center',
  justifyContent: 'space-evenly',
} as const
const dot = { top: 6, right: 6, width: 6, height: 6, borderRadius: 3 }
const bold = { fontFamily: fontFamily.sansSerif, fontWeight: '700' }
