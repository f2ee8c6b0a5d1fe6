import { Button } from '~/component'
import { useNavigation } from '~/navigation'
import { View } from '~/platform/ui'
import { Title } from '~/ui/text'
import { useUi } from '~/ui/uiConfig'

/** In the place of the days, while none of them has a record. */
export function EmptyHistory() {
  const { color } = useUi()
  const navigation = useNavigation()
  return (
    <View style={[panel, { backgroundColor: color.whiteSurface, borderColor: color.grayLight }]}>
      <Title center lineHeight={38} size={30}>
        You don’t have any saved entries
      </Title>
      <Button
        label="Start tracking"
        onPress={() => navigation.navigate('/main/tracker', { screen: '/activity' })}
        style={{ minWidth: 200 }}
        tagClick="empty_history_activity"
      />
    </View>
  )
}

const panel = {
  alignItems: 'center',
  borderTopWidth: 1,
  flex: 1,
  gap: 32,
  justifyContent: 'center',
  marginTop: 20,
  padding: 40,
} as const
