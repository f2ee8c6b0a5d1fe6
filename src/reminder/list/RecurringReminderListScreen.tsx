/*
 * Lets the user pick a kind of recurring reminder and opens that kind's editor. The route brings
 * bare keys, which are turned back into full kinds once per render; the rows, the tap and the
 * navigation all work on that one list. With no entries a hint to add a child stands in its place.
 */
import { tagClick } from '~/client/tag'
import { MultiImage } from '~/component'
import { SelectScreen } from '~/kit/profile'
import { ReminderType, type ReminderTypeItem } from '~/model/reminder/type'
import type { ScreenProps } from '~/navigation'
import { View } from '~/platform/ui'
import { Sep } from '~/ui/Sep'
import { Body, Caption, Heading } from '~/ui/text'
import { useUi } from '~/ui/uiConfig'

/** The kinds of recurring reminder that may still be added; the chosen one's editor takes this sheet's place. */
export function RecurringReminderListScreen({ navigation, route }: ScreenProps<'/activity/recurringReminders'>) {
  // A key that byKey doesn't know gives an empty array, which flatMap drops, so the code below can
  // rely on kind being there.
  const entries = route.params.allowedReminderTypeWithChildKeyz.flatMap(({ childKey, reminderType: { key } }) => {
    const kind = ReminderType.byKey[key]
    return kind ? [{ childKey, key, kind }] : []
  })
  // The sheet hands back only a key, so the entry is found again for its target and its baby. This
  // needs each key to occur once in the list, since find takes the first.
  const add = (key: string) => {
    const entry = entries.find((each) => each.key === key)
    tagClick(`add_${key}_reminders`)
    if (entry) navigation.navigate(entry.kind.navTarget, { childKey: entry.childKey })
  }
  return (
    <SelectScreen
      ItemSeparatorComponent={Sep}
      ListEmptyComponent={NoKinds}
      contentContainerStyle={{ paddingVertical: 8 }}
      data={entries}
      navigation={navigation}
      onChange={add}
      renderItem={({ item }) => <Kind kind={item.kind} />}
    />
  )
}

function Kind({ kind }: { kind: ReminderTypeItem }) {
  return (
    <View style={row}>
      <View style={{ flex: 1, gap: 2 }}>
        <Heading numberOfLines={1}>{kind.label}</Heading>
        <Caption>{kind.desc}</Caption>
      </View>
      <MultiImage imageProps={kind.getImageProps(useUi())} style={{ height: 64, width: 64 }} />
    </View>
  )
}

const NoKinds = () => (
  <Body center style={{ padding: 32 }}>
    Add a child to set recurring reminders.
  </Body>
)

const row = { alignItems: 'center', flexDirection: 'row', gap: 16, paddingHorizontal: 16, paddingVertical: 14 } as const
