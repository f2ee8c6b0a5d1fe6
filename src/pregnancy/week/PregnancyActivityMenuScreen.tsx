import { MultiImage } from '~/component'
import { SelectScreen } from '~/kit/profile'
import { trackTypeKeyz } from '~/model/familyModel/read/pregnancyWeek'
import type { ScreenProps } from '~/navigation'
import { openTarget } from '~/navigation/target'
import { View } from '~/platform/ui'
import { TrackType } from '~/track/TrackType'
import { Heading } from '~/ui/text'
import { useUi } from '~/ui/uiConfig'

const rows = trackTypeKeyz.map((key) => ({ key, type: TrackType.byKey[key] }))

/** Which kind of entry to add to the log. */
export function PregnancyActivityMenuScreen({ navigation, route }: ScreenProps<'/pregnancy/activity/select'>) {
  const ui = useUi()
  return (
    <SelectScreen
      ItemSeparatorComponent={null}
      data={rows}
      navigation={navigation}
      onChange={(key) =>
        openTarget(navigation, TrackType.byKey[key].getNavTarget({ ...route.params, passBeginDtOnSave: true }))
      }
      renderItem={({ item: { type } }) => (
        <View style={row}>
          <MultiImage imageProps={type.getImageProps(ui)} style={{ height: 49, width: 49 }} />
          <Heading numberOfLines={1}>{type.label}</Heading>
        </View>
      )}
    />
  )
}

const row = { alignItems: 'center', flexDirection: 'row', gap: 16, minHeight: 64, paddingHorizontal: 24 } as const
