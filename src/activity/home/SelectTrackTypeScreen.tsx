/*
 * Lets the user pick one kind of activity from a list, in two ways that share the same list
 * component. Inside the app the caller passes the kinds and a callback as route params. A link can
 * carry only keys, so the second screen loads the profiles and the config, works out the kinds
 * itself and opens the chosen one directly.
 */
import type { TrackTypeKey } from '~/commons/types'
import { MultiImage } from '~/component'
import { Loaded, useChildz, useFamilyUserConfig } from '~/component/model'
import { SelectScreen, SelectSheet } from '~/kit/profile'
import { FamilyUserConfigKeyz } from '~/model/userConfigTrack'
import type { Navigation, ScreenProps } from '~/navigation'
import { openTarget } from '~/navigation/target'
import { View } from '~/platform/ui'
import { TrackType } from '~/track/TrackType'
import { Title } from '~/ui/text'
import { useUi } from '~/ui/uiConfig'

/** Which of a card's types to add. */
export function SelectTrackTypeScreen({ navigation, route }: ScreenProps<'/select/trackType'>) {
  const { onChange, trackTypeKeyz } = route.params
  return <TypeList navigation={navigation} onChange={onChange} trackTypeKeyz={trackTypeKeyz} />
}

/** The same for links from outside the app, which name only the group. */
export function SelectTrackTypeForGroupScreen({ navigation, route }: ScreenProps<'/select/trackTypeForGroup'>) {
  const { childKey, familyKey, trackGroupKey } = route.params
  const profiles = useChildz()
  const config = useFamilyUserConfig({ familyKey })
  // Stands in for the callback that a link can't pass.
  const open = (key: TrackTypeKey) => openTarget(navigation, TrackType.byKey[key].getNavTarget({ childKey, familyKey }))
  return (
    <Loaded frame={(notice) => <SelectSheet navigation={navigation}>{notice}</SelectSheet>} of={[profiles, config]}>
      {({ childz, familyUserConfig }) => {
        // Undefined if the link names a child that isn't among the loaded profiles; the config
        // lookup then goes on without one.
        const child = childz.find(({ key }) => key === childKey)
        const { trackTypeKeyz } = FamilyUserConfigKeyz.from(familyUserConfig, child)
        // Filtering keeps the order of the configured kinds. For the group FEED, SLEEP is dropped
        // while FEED.BOTTLE and FEED.SOLID stay.
        const keyz = trackTypeKeyz.filter((key) => TrackType.byKey[key].trackGroupKey === trackGroupKey)
        return <TypeList navigation={navigation} onChange={open} trackTypeKeyz={keyz} />
      }}
    </Loaded>
  )
}

interface ListProps {
  navigation: Navigation
  onChange: (trackTypeKey: TrackTypeKey) => void
  trackTypeKeyz: readonly TrackTypeKey[]
}

function TypeList({ navigation, onChange, trackTypeKeyz }: ListProps) {
  const ui = useUi()
  // A key without a known type is dropped instead of failing in `renderItem`. The rows follow the
  // order of the keys passed in, not that of `TrackType.all`.
  const data = trackTypeKeyz.flatMap((key) => {
    const type = TrackType.all.find((each) => each.key === key)
    return type ? [{ key, type }] : []
  })
  return (
    <SelectScreen
      ItemSeparatorComponent={null}
      data={data}
      navigation={navigation}
      onChange={onChange}
      renderItem={({ item: { type } }) => (
        <View style={row}>
          <MultiImage imageProps={type.getImageProps(ui)} style={{ height: 80, width: 80 }} />
          <Title numberOfLines={1} size={20} style={{ flex: 1 }}>
            {type.label}
          </Title>
        </View>
      )}
    />
  )
}

const row = { alignItems: 'center', flexDirection: 'row', gap: 8, paddingHorizontal: 8 } as const
