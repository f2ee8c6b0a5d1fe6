/*
 * Stands in for the activity tab while no profile is being tracked. It watches the list of
 * children: with none it shows a farewell, a grid of icons and a way to the family's page, and as
 * soon as there is one it offers the choice of a profile instead. No navigation is needed for that
 * change, as the list alone decides.
 */
import { MultiImage } from '~/component'
import { useChildz } from '~/component/model'
import { SelectChildScreenInline } from '~/kit/profile'
import type { ScreenProps } from '~/navigation'
import { View } from '~/platform/ui'
import { TrackType } from '~/track'
import { Row } from '~/ui/Row'
import { Screen, StatusBar } from '~/ui/Screen'
import { Body, Title } from '~/ui/text'
import { scr, useUi } from '~/ui/uiConfig'
import { OutlinedButton } from '../kit'

/** The Activity tab of somebody who tracks nobody; once there are profiles again, it asks which one to open. */
export function NoProfilesScreen({ navigation }: ScreenProps<'/noProfiles/activity'>) {
  const { childz } = useChildz()
  // A list that is still loading is treated like an empty one, so the farewell may show briefly
  // before the choice appears.
  if (childz?.length)
    return (
      <Screen contentContainerStyle={{ paddingBottom: 0 }} statusBar={<StatusBar />}>
        <View style={{ gap: 20, marginBottom: 30, marginHorizontal: 30, marginTop: 20 }}>
          <Title accessibilityRole="header" size={30}>
            Select profile
          </Title>
          <Body lineHeight={23}>Which profile would you like to open to continue tracking?</Body>
        </View>
        <SelectChildScreenInline navigation={navigation} />
      </Screen>
    )
  // The line breaks are part of the text, which is why it is a string in braces: plain JSX text
  // would fold them into spaces.
  return (
    <Screen statusBar={<StatusBar />}>
      <Title accessibilityRole="header" center size={30} style={{ marginHorizontal: 30, marginTop: 80 }}>
        {"We're here when\nyou are ready to\ntrack again."}
      </Title>
      <IconGrid />
      <OutlinedButton
        label="Edit Family"
        onPress={() => navigation.navigate('/noProfiles', { screen: '/noProfiles/account' })}
        style={{ marginBottom: 24, marginTop: 8 }}
        tagClick="updateFamily_activity"
        testID="updateFamily"
      />
    </Screen>
  )
}

/**
 * Taken from the table of types when the module loads, so the grid stays the same for as long as
 * the app runs.
 */
const { ALBUM, DIAPER, GROW, PARENT_DRINK, PARENT_FEED, PARENT_MEDICAL, PARENT_NOTE, ROUTINE, SLEEP } = TrackType.byKey
/**
 * Uses the weight field's own icon instead of the one for growth as a whole. Should there be no
 * such field, growth itself steps in, so the tile is never empty.
 */
const weight = GROW.fieldInfoz?.find(({ key }) => key === 'weight') ?? GROW
/**
 * Three rows of three. The first icon's key also serves as the key of its row, so no two rows may
 * begin with the same one.
 */
const grid = [
  [PARENT_MEDICAL, ALBUM, weight],
  [DIAPER, PARENT_NOTE, SLEEP],
  [ROUTINE, PARENT_DRINK, PARENT_FEED],
]

/**
 * Mere decoration, hidden from screen readers. Each tile takes an equal share of its row and is
 * kept square, so the grid grows with the width of the screen, and the same gap is used between
 * rows and within them.
 */
function IconGrid() {
  const ui = useUi()
  const gap = scr(16, 8)
  return (
    <View aria-hidden style={{ gap, marginBottom: 30, marginHorizontal: scr(50, 30), marginTop: 50 }}>
      {grid.map((icons) => (
        <Row gap={gap} key={icons[0]?.key}>
          {icons.map((icon) => (
            <MultiImage
              imageProps={icon.getImageProps(ui, { baseTintColorKey: 'warmNeutral' })}
              key={icon.key}
              style={{ aspectRatio: 1, flex: 1 }}
            />
          ))}
        </Row>
      ))}
    </View>
  )
}
