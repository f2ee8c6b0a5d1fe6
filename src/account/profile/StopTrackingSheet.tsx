/*
 * Shows a sheet that asks before a profile is removed, with one wording for a child and one for a
 * pregnancy. The sheet holds no form or profile: it calls the registry, where StopTrackingButton
 * has put the handlers, and waits for an error or null. On an error it stays open for another try;
 * otherwise it closes if it still has the focus.
 */
import { useEffect, useRef, useState } from 'react'
import { translateFormError } from '~/component'
import { SheetHeader } from '~/kit/sheet'
import { useNavigation } from '~/navigation'
import { useSafeAreaInsets, View } from '~/platform/ui'
import { Body, ErrorText } from '~/ui/text'
import { TouchableView } from '~/ui/touchable'
import { useUi } from '~/ui/uiConfig'
import type { FormErrorMap } from '~/util/formError'
import { OutlinedButton } from '../kit'
import { type ActionRegistry, ChildActionRegistry, PregnancyActionRegistry } from './actionRegistry'

export const StopTrackingChildScreen = () => (
  <StopTrackingSheet registry={ChildActionRegistry}>
    Removing this profile will erase all associated data for this child, for all caregivers, and cannot be undone.
  </StopTrackingSheet>
)

export const StopTrackingPregnancyScreen = () => (
  <StopTrackingSheet registry={PregnancyActionRegistry}>
    If you're experiencing a pregnancy loss, we're truly sorry. Removing this profile will erase all pregnancy data and
    cannot be undone.
  </StopTrackingSheet>
)

function StopTrackingSheet({ children, registry }: { children: string; registry: ActionRegistry }) {
  const ui = useUi()
  const navigation = useNavigation()
  const { bottom } = useSafeAreaInsets()
  const { formError, isRemoving, remove } = useStopTracking(registry)
  // Going back triggers `beforeRemove`, so a tap beside the panel and the header's button are both
  // reported as a cancel without a call here.
  const close = () => navigation.goBack()
  const ground = { backgroundColor: ui.color.warmNeutral, color: ui.color.kuviBlueWhite }
  return (
    <View style={{ flex: 1, justifyContent: 'flex-end' }}>
      <TouchableView accessibilityRole="none" focusable={false} onPress={close} style={ui.style.absoluteFill} />
      <View
        aria-label="Stop tracking"
        role="dialog"
        style={[panel, { backgroundColor: ground.backgroundColor, paddingBottom: bottom + 24 }]}
      >
        <SheetHeader headerBackOnPress={close} navigation={navigation} style={ground} title="Stop tracking" />
        <View style={{ gap: 24, paddingHorizontal: 24, paddingTop: 8 }}>
          <Body lineHeight={23}>{children}</Body>
          {formError && (
            <ErrorText center role="alert" testID="stopTrackingError">
              {translateFormError(formError).form}
            </ErrorText>
          )}
          <OutlinedButton
            disabled={isRemoving}
            label={isRemoving ? 'Removing…' : 'Remove Profile'}
            onPress={remove}
            style={{ alignSelf: 'stretch', borderRadius: 30 }}
            testID="removeProfile"
          />
        </View>
      </View>
    </View>
  )
}

function useStopTracking(registry: ActionRegistry) {
  const navigation = useNavigation()
  const [state, setState] = useState<{ isRemoving: boolean; formError?: FormErrorMap }>({ isRemoving: false })
  // A ref and not state, because the listener and a second tap must see the change at once, before
  // the next render.
  const isConfirmed = useRef(false)
  // every way out but the removal itself calls it off
  useEffect(
    () => navigation.addListener('beforeRemove', () => isConfirmed.current || registry.invokeCancelStopTracking()),
    [navigation, registry],
  )
  const remove = async () => {
    if (isConfirmed.current) return
    // Has to be set before the await: a successful removal can take this sheet off the stack while
    // the call is still pending, and the listener would report that as a cancel.
    isConfirmed.current = true
    // Replaces the whole state, so the error of an earlier try disappears while the new one runs.
    setState({ isRemoving: true })
    // By the time this returns, the form may already have moved on to the family list. The focus
    // test below then keeps `goBack` from closing a screen that isn't this sheet.
    const formError = await registry.invokeStopTracking()
    if (formError) {
      // Allows another try, and lets closing the sheet after a failure count as a cancel again.
      isConfirmed.current = false
      setState({ formError, isRemoving: false })
    } else if (navigation.isFocused()) navigation.goBack()
  }
  return { ...state, remove }
}

const panel = { borderTopLeftRadius: 14, borderTopRightRadius: 14, overflow: 'hidden' } as const
