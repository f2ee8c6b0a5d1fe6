import type { ReactNode } from 'react'
import { StyleSheet, View } from '~/platform/ui'
import type { ColorKey } from '~/ui/palette'
import { Caption } from '~/ui/text'
import { type Ui, uiStyle, useUi } from '~/ui/uiConfig'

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
  const text = { color: headerTextColorKey(ui, today), maxFontSizeMultiplier: 1.4 }
  return (
    <View
      aria-hidden
      style={[
        styles.box,
        {
          height: props.dayHeight ?? DayHeaderSize.dayHeight,
          backgroundColor: color[today ? (props.todayColorKey ?? 'kuviBlueBrightKuviBlue') : 'transparent'],
          borderColor: selected ? color.kuviBlueLight : color.transparent,
          borderBottomColor: color[selected ? (selectHeaderOnly ? 'kuviBlueLight' : 'transparent') : 'grayLight'],
        },
      ]}
    >
      {showDot && <View style={[styles.dot, { backgroundColor: color.softBlue }]} />}
      {children ?? (
        <>
          <Caption {...text} size={10} style={styles.day}>
            {day}
          </Caption>
          <Caption {...text} style={uiStyle.actionText}>
            {date}
          </Caption>
        </>
      )}
    </View>
  )
}

export const headerTextColorKey = (ui: Ui, today: boolean | undefined): ColorKey =>
  today && !ui.config.dark ? 'whiteSurface' : 'kuviBlueWhite'

const styles = StyleSheet.create({
  box: { borderWidth: 1, alignItems: 'center', justifyContent: 'space-evenly' },
  dot: { position: 'absolute', top: 6, right: 6, width: 6, height: 6, borderRadius: 3 },
  day: { fontWeight: '700' },
})
