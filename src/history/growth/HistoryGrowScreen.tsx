import { useCallback, useEffect, useMemo, useState } from 'react'
import type { Track } from '~/commons/types'
import { Segmented } from '~/component'
import { Loaded, useChildKey, useChildz, useTrackHistoryGrow } from '~/component/model'
import { HeaderInfoButton, HeaderInfoShareButton } from '~/kit/profile'
import { useShareCard } from '~/kit/share'
import type { ScreenProps } from '~/navigation'
import { Image, useNow, View } from '~/platform/ui'
import { image } from '~/static'
import { toSubtitle } from '~/track/historyParams'
import { TrackType } from '~/track/TrackType'
import type { FieldInfo } from '~/track/types'
import { Row } from '~/ui/Row'
import { Sep } from '~/ui/Sep'
import { setDisplay } from '~/ui/style'
import { useUi } from '~/ui/uiConfig'
import { NoData, ProfilePage, type ShownProfile } from '../page/ProfilePage'
import { useHeaderRight } from '../page/useHeaderRight'
import { HistoryGrowGraph } from './HistoryGrowGraph'
import { HistoryGrowList } from './HistoryGrowList'
import { toMeasured } from './measurements'
import { SocialShareGraph } from './SocialShareGraph'

const { fieldInfoz } = TrackType.byKey.GROW
const toFieldInfo = (fieldKey: string | undefined) =>
  fieldInfoz.find(({ key }) => key === fieldKey) ?? (fieldInfoz[0] as FieldInfo)

/** Weight, height and head size of the selected baby, as a chart or as a list. */
export function HistoryGrowScreen({ navigation, route }: ScreenProps<'/history/grow'>) {
  const { childKey } = useChildKey()
  const { childz } = useChildz()
  const subtitle = toSubtitle({ childKey: childKey ?? undefined, childz })
  const isOtherSubtitle = Boolean(childz) && subtitle !== route.params?.subtitle
  useEffect(() => {
    if (isOtherSubtitle) navigation.setParams({ subtitle })
  }, [isOtherSubtitle, navigation, subtitle])
  return (
    <ProfilePage childKey={childKey}>
      {(profile) =>
        profile.child.childTypeKey === 'CHILD' ? (
          <Read fieldKey={route.params?.fieldKey} profile={profile} />
        ) : (
          <NoData />
        )
      }
    </ProfilePage>
  )
}
HistoryGrowScreen.navigationOptions = { title: 'Growth' }

interface Props {
  profile: ShownProfile
  /** The measure to begin with. */
  fieldKey: string | undefined
}

function Read(props: Props) {
  return (
    <Loaded of={[useTrackHistoryGrow(props.profile)]}>
      {({ trackHistoryGrow }) => <Views {...props} all={trackHistoryGrow} />}
    </Loaded>
  )
}

function Views({ all, fieldKey, profile }: Props & { all: readonly Track[] }) {
  const { child, trackTypeKeyz } = profile
  const { color } = useUi()
  const nowDt = useNow()
  const [fieldInfo, setFieldInfo] = useState(() => toFieldInfo(fieldKey))
  const [isGraph, setGraph] = useState(true)
  const growth = useMemo(
    () => ({ child, fieldInfo, nowDt, trackz: toMeasured(all, fieldInfo, trackTypeKeyz) }),
    [all, child, fieldInfo, nowDt, trackTypeKeyz],
  )
  const [selection, setSelection] = useState({ isOwn: false, key: (growth.trackz[0] ?? all[0])?.key })
  const selected = growth.trackz.find(({ key }) => key === selection.key)

  const card = <SocialShareGraph growth={growth} name={child.name} selected={selected} />
  const { offscreen, share } = useShareCard('Kuvi Baby Growth.png', card)
  useHeaderRight(useCallback(() => <Buttons isGraph={isGraph} onShare={share} onSwitch={setGraph} />, [isGraph, share]))

  return (
    <>
      {offscreen}
      <View style={{ backgroundColor: color.whiteSurface }}>
        <Segmented
          accessibilityLabel="Measure"
          data={fieldInfoz.map(({ key, label }) => ({ label, value: key }))}
          onChange={(key) => setFieldInfo(toFieldInfo(key))}
          style={{ marginHorizontal: 16, marginVertical: 12 }}
          tagClick="growType_growHistory"
          testID="growType"
          value={fieldInfo.key}
        />
        <Sep />
      </View>
      <View style={[{ flex: 1 }, setDisplay(!isGraph)]}>
        <HistoryGrowList growth={growth} profile={profile} />
      </View>
      <View style={[{ flex: 1 }, setDisplay(isGraph)]}>
        {/* a card that is out of sight must not take the Back key */}
        <HistoryGrowGraph
          growth={growth}
          isOwnSelection={selection.isOwn}
          onSelect={(key) => setSelection({ isOwn: true, key })}
          profile={profile}
          selected={isGraph ? selected : undefined}
        />
      </View>
    </>
  )
}

interface ButtonsProps {
  isGraph: boolean
  onShare: () => void
  onSwitch: (isGraph: boolean) => void
}

function Buttons({ isGraph, onShare, onSwitch }: ButtonsProps) {
  const { color } = useUi()
  const other = isGraph ? { label: 'List', icon: 'symbol_summary' } : { label: 'Graph', icon: 'tabicon_trend' }
  return (
    <Row gap={8} style={{ marginRight: 16 }}>
      {isGraph && <HeaderInfoShareButton onPress={onShare} tagClick="share_growHistory" testID="share" />}
      <HeaderInfoButton
        accessibilityLabel={other.label}
        hitSlop={{ bottom: 10, left: 2, right: 2, top: 10 }}
        icon={<Image source={image(other.icon)} style={{ height: 18, tintColor: color.kuviBlueWhite, width: 18 }} />}
        onPress={() => onSwitch(!isGraph)}
        style={{ minHeight: 24, minWidth: 44, paddingHorizontal: 8, paddingVertical: 2 }}
        tagClick="listGraph_growHistory"
        testID="listGraph"
      />
    </Row>
  )
}
