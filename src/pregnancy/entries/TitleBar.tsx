/*
 * Lays out the header row of the entries page and passes its two presses on to navigation. It
 * holds no state: the count comes from the parent, and the filter is chosen on another route. The
 * title takes the width left between the two buttons, which keeps the filter at the right edge.
 */
import { HeaderTitle } from '~/component'
import { headerButton } from '~/kit/menu/HeaderMenu'
import { HeaderInfoBadgeWrapper, HeaderInfoButton } from '~/kit/profile'
import type { Navigation } from '~/navigation'
import { Image, SafeAreaView, View } from '~/platform/ui'
import { image } from '~/static'
import { Sep } from '~/ui/Sep'
import { TouchableView } from '~/ui/touchable'
import { plat, useUi } from '~/ui/uiConfig'

interface Props {
  /**
   * 0 stands for no filter, when the list shows every type.
   */
  filterCount: number
  /**
   * Narrowed to the two methods used here, so a caller can pass any object that has them.
   */
  navigation: Pick<Navigation, 'goBack' | 'navigate'>
}

/** Above the list of all entries: the way back, and the filter with the number of its choices. */
export function TitleBar({ filterCount, navigation }: Props) {
  const { color, style } = useUi()
  // Gives a square, tinted icon. The back arrow picks its image and its size by the same platform
  // switch, 34 with one symbol and 24 with the other, so change them as a pair.
  const icon = (size: number) => ({ height: size, tintColor: color.kuviBlueWhite, width: size })
  return (
    <SafeAreaView safeAreaInset={{ top: 'clear', bottom: 'skip' }} style={{ backgroundColor: color.whiteSurface }}>
      <View style={bar}>
        <TouchableView
          accessibilityLabel="Previous"
          onPress={() => navigation.goBack()}
          style={back}
          tagClick="navigateBack_allEntries"
        >
          <Image source={image(plat('symbol_back', 'back-icon'))} style={icon(plat(34, 24))} />
        </TouchableView>
        <HeaderTitle style={[style.headerTitle, { flex: 1 }]} tintColor={color.kuviBlueWhite}>
          All Entries
        </HeaderTitle>
        <HeaderInfoBadgeWrapper
          badge={filterCount}
          badgeStyle={{ backgroundColor: color.kuviBlueLight }}
          testID="filter"
        >
          <HeaderInfoButton
            accessibilityLabel="Filters"
            hitSlop={10}
            icon={<Image source={image('symbol_filter')} style={icon(20)} />}
            onPress={() => navigation.navigate('/pregnancy/select/allEntriesFilter')}
            style={headerButton}
            tagClick="filter_pregnancyAllEntries"
          />
        </HeaderInfoBadgeWrapper>
      </View>
      <Sep />
    </SafeAreaView>
  )
}

/**
 * The row's minimum equals the height of the back button, 43, yet lets a taller title stretch it.
 * Without "as const", values such as 'row' would widen to string and no longer fit the style
 * types.
 */
const bar = { alignItems: 'center', flexDirection: 'row', minHeight: 43, paddingRight: 16 } as const
// the arrow stands where the other pages have it
const back = {
  alignItems: 'center',
  height: 43,
  justifyContent: 'center',
  paddingRight: 10,
  touchBorderless: true,
  width: 60,
} as const
