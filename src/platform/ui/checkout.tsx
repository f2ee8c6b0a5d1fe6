import { createContext, type ReactNode, use, useMemo } from 'react'
import { EventEmitter } from '~/util/emitter'
import { alert } from './dialog/alert'

export interface CheckoutConfiguration {
  /** Of the window until the checkout has drawn itself; "automatic" follows the system. */
  colorScheme: 'automatic' | 'light' | 'dark'
}

/** A hosted checkout refuses to be framed, so it gets a window of its own, whose address the buyer can see. */
class CheckoutSheet extends EventEmitter<{ close: []; error: [Error] }> {
  constructor(private readonly configuration: CheckoutConfiguration) {
    super()
  }

  present(url: string): void {
    if (this.open(url)) return
    // a browser opens windows only just after a press, and making the cart may have taken longer
    const close = () => this.emit('close')
    const retry = () => {
      if (this.open(url)) return
      alert('The checkout could not be opened', 'Allow pop-ups for this app in your browser, then try again.')
      this.emit('error', new Error('the browser blocked the checkout’s window'))
    }
    const buttons = [
      { text: 'Cancel', style: 'cancel', onPress: close },
      { text: 'Continue', onPress: retry },
    ] as const
    alert('Your checkout is ready', 'It opens in a window of its own.', buttons, { onDismiss: close })
  }

  private open(url: string): boolean {
    const opened = window.open('', '_blank')
    if (!opened) return false
    const { colorScheme } = this.configuration
    opened.document.documentElement.style.colorScheme = colorScheme === 'automatic' ? 'light dark' : colorScheme
    // before the checkout loads, or it could send the app's window elsewhere
    opened.opener = null
    opened.location.replace(url)
    // a window of another origin sends no events
    const timer = setInterval(() => {
      if (!opened.closed) return
      clearInterval(timer)
      this.emit('close')
    }, 500)
    return true
  }
}

const SheetContext = createContext<CheckoutSheet | null>(null)

export function CheckoutProvider({
  children,
  configuration,
}: {
  children: ReactNode
  configuration: CheckoutConfiguration
}) {
  const sheet = useMemo(() => new CheckoutSheet(configuration), [configuration])
  return <SheetContext value={sheet}>{children}</SheetContext>
}

export function useCheckoutSheet(): CheckoutSheet {
  const sheet = use(SheetContext)
  if (!sheet) throw new Error('useCheckoutSheet must be used within a <CheckoutProvider>')
  return sheet
}
