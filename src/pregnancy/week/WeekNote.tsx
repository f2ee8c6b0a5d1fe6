import { SectionFrame } from '~/kit/section/SectionFrame'
import { Text, View } from '~/platform/ui'
import { Body } from '~/ui/text'
import { uiStyle } from '~/ui/uiConfig'
import { birthDate as fullDate } from '~/util/format'
import { toPieces } from '../notes/toPieces'
import { noteOfWeek } from '../notes/weeklyNotes'

/** What there is to know about a week; nothing after week 40. */
export function WeekNote({ dueDate, weekNum }: { dueDate: Date; weekNum: number }) {
  const note = noteOfWeek(weekNum)
  if (!note) return null
  return (
    <SectionFrame colorKey="dayflower" hideButton label="This Week" tagBase="pregnancy_week" testID="weekNote">
      <View style={{ gap: 16, padding: 16, paddingBottom: 20 }}>
        <Body weight="semiBold">Due date {fullDate(dueDate)}</Body>
        <Body lineHeight={24}>
          {toPieces(note).map(({ isBold, text }, at) => (
            // biome-ignore lint/suspicious/noArrayIndexKey: a piece is nothing but its place in the text
            <Text key={at} style={isBold && uiStyle.sansSerifSemiBold}>
              {text}
            </Text>
          ))}
        </Body>
      </View>
    </SectionFrame>
  )
}
