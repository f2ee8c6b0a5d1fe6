/*
 * Draws what the reminder list shows about the phone's own settings. The panel names the
 * permissions that are missing and leaves the asking to the caller through onPress. The note
 * passes on the advice for an obstacle to push messages; the list screen also uses it alone, above
 * the reminders, when both permissions are given.
 */
import { Button, MultiImage } from '~/component'
import type { PushObstacle } from '~/platform'
import { View } from '~/platform/ui'
import { Body, Caption, Heading } from '~/ui/text'
import { useUi } from '~/ui/uiConfig'
import { layeredIcon } from '../layeredIcon'

interface Props {
  alert: boolean
  alarm: boolean
  obstacle: PushObstacle | undefined
  onPress(): void
}

/** In the place of the list while the phone would let no reminder ring. */
export function PermissionPanel({ alarm, alert, obstacle, onPress }: Props) {
  const ui = useUi()
  // With only alert false the text is "Turn on notifications to use reminders." and the button
  // says "Enable notifications". With both false the two names are joined by "and" and the button
  // says "Enable reminders". At least one must be false, or missing[0] is undefined.
  const missing = [...(alert ? [] : ['notifications']), ...(alarm ? [] : ['"Alarms & reminders"'])]
  return (
    <>
      <View style={panel}>
        <MultiImage
          imageProps={layeredIcon('reminder/reminder_recurring', ui.config.dark ? 'cornflowerIcon' : 'sunnyYellow', ui)}
          style={icon}
        />
        <Heading accessibilityRole="header" center>
          Notifications
        </Heading>
        <Body center lineHeight={23}>{`Turn on ${missing.join(' and ')} to use reminders.`}</Body>
        <Button
          label={`Enable ${missing.length > 1 ? 'reminders' : missing[0]}`}
          onPress={onPress}
          style={{ alignSelf: 'stretch', marginTop: 12 }}
          tagClick="enableNotify_reminders"
        />
      </View>
      {obstacle && <ObstacleNote obstacle={obstacle} />}
    </>
  )
}

/** What the person has to do outside the app before a reminder reaches a locked phone. */
export function ObstacleNote({ obstacle }: { obstacle: PushObstacle }) {
  const { color } = useUi()
  return (
    <View role="status" style={[note, { backgroundColor: color.dandelionSurface }]} testID="pushObstacle">
      <Caption center lineHeight={20}>
        {obstacle.advice}
      </Caption>
    </View>
  )
}

const panel = { alignItems: 'center', gap: 12, paddingBottom: 8, paddingHorizontal: 16, paddingTop: 48 } as const
const icon = { height: 72, width: 72 } as const
const note = { borderRadius: 12, margin: 16, paddingHorizontal: 16, paddingVertical: 12 } as const
