import { useLayoutEffect, useReducer } from 'react'
import { clearLog, getLog, type MetricEvent } from '~/client/metric'
import { HeaderButton, SectionListHeader } from '~/component'
import type { ScreenProps } from '~/navigation'
import { alert, SafeAreaSectionList, useNow, View } from '~/platform/ui'
import { Screen } from '~/ui/Screen'
import { Sep } from '~/ui/Sep'
import { Caption } from '~/ui/text'
import { TouchableView } from '~/ui/touchable'
import { uiChar, useUi } from '~/ui/uiConfig'
import { isEmpty } from '~/util/value'
import { fmtAt } from './logText'
import { furtherAttributes, subjectOf, toMetricSections } from './metricSections'

/** What the app has counted since it started, screen by screen. */
export function DevelopMetricScreen({ navigation }: ScreenProps<'/account/develop/metric'>) {
  const { grayLight, kuviBlueWhite: color } = useUi().color
  const nowDt = useNow(5000)
  const [, redraw] = useReducer((count: number) => count + 1, 0)
  useLayoutEffect(() => {
    const clear = () => {
      clearLog()
      redraw()
    }
    navigation.setOptions({ headerRight: () => <HeaderButton label="Clear" onPress={clear} style={{ color }} /> })
  }, [color, navigation])
  return (
    <Screen scroll={false}>
      <SafeAreaSectionList
        focusable
        initialNumToRender={40}
        renderItem={({ item, section }) => <EventRow event={item} nowDt={nowDt} screen={section.screen} />}
        renderSectionHeader={({ section }) => (
          <SectionListHeader label={section.screen} style={{ backgroundColor: grayLight }} />
        )}
        sections={toMetricSections(getLog())}
        stickySectionHeadersEnabled
        testID="metrics"
      />
    </Screen>
  )
}

function EventRow({ event, nowDt, screen }: { event: MetricEvent; nowDt: Date; screen: string }) {
  const { color } = useUi()
  const subject = subjectOf(event, screen)
  const at = fmtAt(Number(event.at), nowDt)
  const attributes = furtherAttributes(event)
  const hasMore = !isEmpty(attributes)
  const showMore = () =>
    alert(event.event, [subject, at, JSON.stringify(attributes, null, 1)].join('\n'), [{ text: 'Done' }])
  return (
    <View style={{ backgroundColor: color.whiteSurface }}>
      <TouchableView disabled={!hasMore} onPress={showMore} style={row}>
        <Caption style={{ flex: 1 }}>
          {event.event}
          {subject && <Caption color="grayMedium" style={{ fontStyle: 'italic' }}>{` ${subject}`}</Caption>}
          {hasMore && ` ${uiChar.star} `}
        </Caption>
        <Caption size={12}>{at}</Caption>
      </TouchableView>
      <Sep />
    </View>
  )
}

const row = {
  alignItems: 'center',
  flexDirection: 'row',
  gap: 8,
  minHeight: 44,
  paddingHorizontal: 16,
  paddingVertical: 4,
} as const
