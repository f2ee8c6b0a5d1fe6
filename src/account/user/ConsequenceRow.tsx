import type { ReactNode } from 'react'
import { RadioMark } from '~/component/choice/RadioMark'
import { Text, View } from '~/platform/ui'
import { Row } from '~/ui/Row'
import { Body } from '~/ui/text'
import { TouchableView } from '~/ui/touchable'
import { uiChar, useUi } from '~/ui/uiConfig'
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
        {consequence.kind === 'deleteFamily' && <OwnedFamily {...consequence} key={consequence.key} />}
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

function OwnedFamily({ entryCount, familyName, userNamez }: Extract<Consequence, { kind: 'deleteFamily' }>) {
  const ui = useUi()
  return (
    <>
      <Line>
        Delete the family <Bold>{familyName}</Bold>
        {(entryCount > 0 || userNamez.length > 0) && ', which will also…'}
      </Line>
      {entryCount > 0 && (
        <Bullet>{`delete ${number(entryCount, ui)} saved ${plural(entryCount, 'entries', 'entry')}`}</Bullet>
      )}
      {userNamez.length > 0 && (
        <Bullet>
          remove access from the {plural(userNamez.length, 'caregivers', 'caregiver')}{' '}
          <Bold>{nameSeries(userNamez)}</Bold>
        </Bullet>
      )}
    </>
  )
}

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

const row = {
  flexDirection: 'row',
  gap: 12,
  paddingHorizontal: 16,
  paddingVertical: 12,
  touchColor: 'transparent',
} as const
