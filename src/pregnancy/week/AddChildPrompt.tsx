import { Button } from '~/component'
import { useNavigation } from '~/navigation'
import { View } from '~/platform/ui'
import { Body } from '~/ui/text'
import { useUi } from '~/ui/uiConfig'

/** From the due date on, for who has no baby's profile yet. */
export function AddChildPrompt() {
  const { color } = useUi()
  const navigation = useNavigation()
  // without a family the page takes the shared one, or makes one: the pregnancy's own is private, and no place for a baby
  const add = () => navigation.navigate('/account/family/child', { createFirstChild: true })
  return (
    <View style={[card, { backgroundColor: color.whiteSurface, borderColor: color.grayLight }]}>
      <Body center lineHeight={23}>
        Getting ready for your little one? Create your baby's profile now to track feeds, sleep, and daily care from day
        one.
      </Body>
      <Button label="Add child" onPress={add} style={{ minWidth: 160 }} tagClick="addBabyProfile" />
    </View>
  )
}

const card = { alignItems: 'center', borderRadius: 14, borderWidth: 1, gap: 16, padding: 20 } as const
