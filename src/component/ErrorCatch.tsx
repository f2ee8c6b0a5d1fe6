/*
 * Catches errors thrown while React renders the tree below and puts a recovery page in its place.
 * The error goes into state first, which brings up the page, and is then passed on to crash
 * tagging. Closing the page either calls the owner's `leave` or clears the stored navigation state
 * and mounts the children again. The page also offers the message and stack for copying.
 */
import { Component, type ErrorInfo, Fragment, type ReactElement, useState } from 'react'
import { contactEmail } from '~/client/constants'
import { tagError } from '~/client/crash'
import { named } from '~/client/log'
import { clearPersistedNavState } from '~/navigation/persistNavState'
import { platform } from '~/platform'
import { alert, Image, ScrollView, View } from '~/platform/ui'
import { image } from '~/static'
import { Row } from '~/ui/Row'
import { Body } from '~/ui/text'
import { TouchableView } from '~/ui/touchable'
import { useUi } from '~/ui/uiConfig'

interface State {
  /**
   * Decides what is drawn: the recovery page while it is set, the children otherwise.
   */
  err: Error | undefined
  stack: string | undefined
  /**
   * Counts the fresh starts and serves as the key of the children.
   */
  resetKey: number
}

interface Props {
  children: ReactElement
  /** Closes the screen that failed. Without it, everything below starts afresh. */
  leave?: () => void
}

/** When drawing fails anywhere below, shows a page that says so and leads on. */
export class ErrorCatch extends Component<Props, State> {
  override state: State = { err: undefined, stack: undefined, resetKey: 0 }

  /**
   * React calls this while rendering, so it may only work out state; side effects belong in
   * `componentDidCatch`. `resetKey` isn't returned and so keeps its value.
   */
  static getDerivedStateFromError(thrown: unknown): Partial<State> {
    // JavaScript can throw any value: `throw 'x'` arrives as a string and becomes an Error with
    // the message "x", so the page can rely on `message`.
    const err = thrown instanceof Error ? thrown : new Error(String(thrown))
    return { err, stack: err.stack }
  }

  override componentDidCatch(error: unknown, { componentStack }: ErrorInfo): void {
    // The error's own stack wins, and React's component stack only fills in for a missing or empty
    // one. The updater form reads the state as `getDerivedStateFromError` left it.
    this.setState(({ stack }) => ({ stack: stack || (componentStack ?? undefined) }))
    // Gets the value as it was thrown, not the Error wrapped around it for the page.
    tagError(error)
  }

  /**
   * An arrow function, so that `this` still holds when it is handed over as `onDismiss`.
   */
  dismiss = async (): Promise<void> => {
    // else the screen that failed would come back
    await clearPersistedNavState()
    // Clearing `err` brings the children back, and the new key makes React mount them anew, with
    // none of their former state.
    this.setState(({ resetKey }) => ({ err: undefined, stack: undefined, resetKey: resetKey + 1 }))
  }

  override render() {
    const { err, stack = '', resetKey } = this.state
    // `leave` has to take this component off the screen: on that path nothing here clears `err`.
    if (err) return <RecoveryPage err={err} stack={stack} onDismiss={this.props.leave ?? this.dismiss} />
    return <Fragment key={resetKey}>{this.props.children}</Fragment>
  }
}

interface PageProps {
  err: Error
  stack: string
  /**
   * May return a promise, as `dismiss` does; the page doesn't wait for it.
   */
  onDismiss: () => unknown
}

// made of the plainest parts only: a fault in the kit must not take this page down too
function RecoveryPage({ err, stack, onDismiss }: PageProps) {
  const ui = useUi()
  const { color } = ui
  const copyButton = {
    alignSelf: 'center',
    backgroundColor: color.whiteSurface,
    borderColor: color.kuviBlueWhite,
    borderRadius: 30,
  } as const
  return (
    <ScrollView style={{ flex: 1, backgroundColor: color.warmNeutral }} contentContainerStyle={{ flexGrow: 1 }}>
      <Row style={{ paddingTop: 50, paddingHorizontal: 16, backgroundColor: color.whiteSurface }}>
        <TouchableView
          accessibilityLabel="Close"
          hitSlop={10}
          onPress={() => void onDismiss()}
          style={{ marginRight: 12 }}
          testID="dismissError"
        >
          <Image source={image('symbol_close')} style={{ height: 24, width: 24, tintColor: color.kuviBlueWhite }} />
        </TouchableView>
        <Body accessibilityRole="header" center size={18} style={{ flex: 1, paddingVertical: 16 }}>
          Oops! Something went wrong
        </Body>
      </Row>
      <Body selectable style={{ marginVertical: 16, paddingHorizontal: 16 }}>
        An unexpected error occurred. If the error persists, please contact {contactEmail} with the details below.
      </Body>
      <TouchableView
        onPress={() => copy(err, stack)}
        style={[copyButton, { borderWidth: 1, minHeight: 60, justifyContent: 'center', paddingHorizontal: 30 }]}
      >
        <Body center weight="medium">
          Copy Error Message
        </Body>
      </TouchableView>
      <Details err={err} stack={stack} />
    </ScrollView>
  )
}

/**
 * The message is always visible as the header; the stack is drawn only once a press has opened it.
 */
function Details({ err, stack }: { err: Error; stack: string }) {
  const { color, fontFamily } = useUi()
  const [open, setOpen] = useState(false)
  const turned = { transform: [{ rotate: open ? '180deg' : '0deg' }] }
  return (
    <View
      style={{ flexGrow: 1, padding: 12, marginVertical: 24, borderRadius: 6, backgroundColor: color.whiteSurface }}
    >
      <TouchableView
        accessibilityState={{ expanded: open }}
        onPress={() => setOpen(!open)}
        style={{ flexDirection: 'row', alignItems: 'center', marginBottom: 12 }}
      >
        <Body color="charcoal" style={{ flex: 1, fontWeight: 'bold', textAlign: 'left' }}>
          {err.message}
        </Body>
        <Image
          source={image('symbol_caretdown')}
          style={[{ height: 20, width: 20, tintColor: color.kuviBlueWhite }, turned]}
        />
      </TouchableView>
      {open && (
        <Body color="charcoal" style={{ fontFamily: fontFamily.monospace }}>
          {stack}
        </Body>
      )}
    </View>
  )
}

const log = named('component/ErrorCatch')

/**
 * Handles a failed clipboard write itself, as the press that starts it does nothing with the
 * promise. Either way the user is told how it went.
 */
async function copy(err: Error, stack: string) {
  try {
    await platform.host.setClipboard(`Error: ${err.message}\nStack: ${stack}`)
    alert('Error message copied to clipboard')
  } catch (error) {
    log.warn('copy', error)
    alert('The error message could not be copied')
  }
}
