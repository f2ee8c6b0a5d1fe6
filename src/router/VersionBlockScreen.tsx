import { Logo } from '~/component/Logo'
import { Text, View } from '~/platform/ui'
import { Screen } from '~/ui/Screen'
import { useUi } from '~/ui/uiConfig'
import { standard, type VersionBlock } from './versionBlock'

/** Nothing leads away from here but a newer app. */
export function VersionBlockScreen({ versionBlock = standard }: { versionBlock?: VersionBlock }) {
  const { color, fontFamily } = useUi()
  const text = {
    color: color.charcoal,
    fontFamily: fontFamily.sansSerif,
    marginVertical: 4,
    textAlign: 'center',
  } as const
  return (
    <Screen
      safeAreaInset={{}}
      scroll={false}
      style={{ backgroundColor: color.warmNeutral, justifyContent: 'center', paddingHorizontal: 20 }}
    >
      <View style={{ alignItems: 'center', alignSelf: 'center', maxWidth: 448 }}>
        <Logo style={{ marginBottom: 18 }} />
        <Text accessibilityRole="header" style={[text, { fontSize: 19 }]}>
          {versionBlock.title}
        </Text>
        <Text style={[text, { fontSize: 15 }]}>{versionBlock.body}</Text>
      </View>
    </Screen>
  )
}
