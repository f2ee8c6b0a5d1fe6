/*
 * Connects a profile's form with the sheet that confirms its removal. While mounted, the button
 * keeps its handlers in the registry, where the sheet calls them.
 */
import { useEffect } from 'react'
import { tagEvent } from '~/client/tag'
import type { FormScreenProps } from '~/component'
import { useNavigation } from '~/navigation'
import { throwLater } from '~/util/async'
import { OutlinedButton } from '../kit'
import type { ActionRegistry } from './actionRegistry'
import type { ProfileExtra } from './ProfileSupport'

interface Props {
  form: Pick<FormScreenProps<object, ProfileExtra>, 'extraData' | 'onDelete'>
  registry: ActionRegistry
}

/** Opens the sheet that confirms a profile's removal, and lets it reach the form. */
export function StopTrackingButton({ form: { extraData, onDelete }, registry }: Props) {
  const navigation = useNavigation()
  useEffect(
    () =>
      registry.register({
        // Answers null on success. A failure goes to `throwLater` rather than to the sheet, which
        // gets `deleteError` instead; that must be read after the await, because the removal sets
        // it.
        async stopTracking() {
          await Promise.resolve(onDelete()).catch(throwLater)
          return extraData?.deleteError ?? null
        },
        cancelStopTracking: () => tagEvent(registry.event, { result: 'cancel' }),
      }),
    [extraData, onDelete, registry],
  )
  return (
    <OutlinedButton
      label="Stop Tracking"
      onPress={() => navigation.navigate(registry.sheetRoute)}
      style={{ marginBottom: 8, marginTop: 24 }}
      testID="stopTracking"
    />
  )
}
