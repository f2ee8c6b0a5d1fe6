/*
 * Draws one consequence of deleting the account as a checkbox whose whole surface can be pressed.
 * The row holds no tick of its own: it shows the value it is given and hands the opposite to
 * onChange, so the tick moves only when the parent passes a new value. The kind of the consequence
 * picks the text, and an owned family adds a bullet for its entries and one for its other
 * caregivers, each left out when there is nothing to name.
 */
import type { ReactNode } from 'react'
import { RadioMark } from '~/component/choice/RadioMark'
import { useFamilyTrackInfo } from '~/component/model'
import type { TrackInfo } from '~/model/familyModel/read/trackInfo'
import { Text, View } from '~/platform/ui'
import { Row } from '~/ui/Row'
import { Body } from '~/ui/text'
import { TouchableView } from '~/ui/touchable'
import { type Ui, uiChar, useUi } from '~/ui/uiConfig'
import { nameSeries, number, plural } from '~/util/format'
import type { Consequence } from './deletion'

interface Props {
  consequence: Consequence
  value: boolean
  onChange: (value: boolean) => void
}

/** One thing that deleting the account does, to be ticked. */
export function ConsequenceRow({ consequence, onChange, value }: Props) {
  const { grayWarm, redError } = useUi().color
  return (
    <TouchableView
      accessibilityRole="checkbox"
      accessibilityState={{ checked: value }}
      onPress={() => onChange(!value)}
      style={row}
    >
      <RadioMark hideAddIcon trackColor={{ false: grayWarm, true: redError }} value={value} />
      <View style={{ flex: 1, paddingTop: 4 }}>
        {consequence.kind === 'deleteFamily' && (
          <OwnedFamily {...consequence} familyKey={consequence.key} key={consequence.key} />
        )}
        {consequence.kind === 'leaveFamily' && (
          <Line>
            Remove your access to the family <Bold>{consequence.familyName}</Bold>
          </Line>
        )}
        {consequence.kind === 'logOut' && (
          <Line>Immediately log out of Kuvi Baby on this device and all other devices</Line>
        )}
      </View>
    </TouchableView>
  )
}

/**
 * React keeps `key` for itself and does not pass it on to a component, so the family's key travels
 * a second time as familyKey.
 */
interface OwnedFamilyProps extends Omit<Extract<Consequence, { kind: 'deleteFamily' }>, 'key'> {
  familyKey: string
}

function OwnedFamily({ familyKey, familyName, trackInfo, userNamez }: OwnedFamilyProps) {
  const ui = useUi()
  // What the hook has wins; the trackInfo loaded with the list stands in for as long as the hook
  // has none.
  const entries = toEntries(useFamilyTrackInfo({ familyKey }).trackInfo ?? trackInfo, ui)
  return (
    <>
      <Line>
        Delete the family <Bold>{familyName}</Bold>
        {(entries || userNamez.length > 0) && ', which will also…'}
      </Line>
      {entries && <Bullet>delete {entries}</Bullet>}
      {userNamez.length > 0 && (
        <Bullet>
          remove access from the {plural(userNamez.length, 'caregivers', 'caregiver')}{' '}
          <Bold>{nameSeries(userNamez)}</Bold>
        </Bullet>
      )}
    </>
  )
}

/** A device that still receives the history doesn't know yet how many there are. */
function toEntries({ count, isPartial }: TrackInfo, ui: Ui): string | undefined {
  // Tested before the count: in a partial history a count of 0 does not mean that nothing will be
  // deleted, so the bullet must stay.
  if (isPartial) return 'all saved entries'
  // A count of 1 gives "1 saved entry"; 0 gives undefined, which drops the bullet.
  return count > 0 ? `${number(count, ui)} saved ${plural(count, 'entries', 'entry')}` : undefined
}

/**
 * The text has a flexible box of its own, so wrapped lines stay to the right of the dot instead of
 * running under it.
 */
const Bullet = ({ children }: { children: ReactNode }) => (
  <Row style={{ alignItems: 'flex-start', marginLeft: 8, marginTop: 8 }}>
    <Line>
      <Bold>•{uiChar.nbsp}</Bold>
    </Line>
    <View style={{ flex: 1 }}>
      <Line>{children}</Line>
    </View>
  </Row>
)
const Line = ({ children }: { children: ReactNode }) => <Body lineHeight={22}>{children}</Body>
const Bold = ({ children }: { children: ReactNode }) => <Text style={{ fontWeight: 'bold' }}>{children}</Text>

/**
 * Without `as const` the direction would widen to string and no longer fit the style type.
 */
const row = {
  flexDirection: 'row',
  gap: 12,
  paddingHorizontal: 16,
  paddingVertical: 12,
  touchColor: 'transparent',
} as const
