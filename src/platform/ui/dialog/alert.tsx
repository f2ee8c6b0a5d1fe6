import { ask } from '../overlay'
import { Dialog } from './Dialog'

export interface AlertButton {
  text?: string
  style?: 'default' | 'cancel' | 'destructive'
  onPress?: () => void
}
export interface AlertOptions {
  /** False: only a button closes it. Default true. */
  cancelable?: boolean
  /** Closed without a button. */
  onDismiss?: () => void
}

/** Shows a question or a message. Exactly one of the buttons' `onPress` and `onDismiss` runs, once. */
export function alert(
  title: string,
  message?: string | null,
  buttons?: readonly AlertButton[],
  { cancelable = true, onDismiss }: AlertOptions = {},
): void {
  const all = buttons?.length ? buttons : [{ text: 'OK' }]
  const sideBySide = all.length === 2 && all.every(({ text = '' }) => text.length <= 14)
  const dismiss = (answer: (button: AlertButton | null) => void) => cancelable && answer(null)
  ask<AlertButton | null>(
    (answer) => (
      <Dialog kind="alert" title={title} message={message} onDismiss={() => dismiss(answer)}>
        <div className={sideBySide ? 'ui-buttons ui-row' : 'ui-buttons'}>
          {ordered(all, sideBySide).map((button, index) => (
            <button
              // biome-ignore lint/suspicious/noArrayIndexKey: the buttons of an open alert never change
              key={index}
              type="button"
              className={`ui-button ui-${button.style ?? 'default'}`}
              onClick={() => answer(button)}
            >
              {button.text ?? 'OK'}
            </button>
          ))}
        </div>
      </Dialog>
    ),
    dismiss,
  ).then((button) => (button ? button.onPress?.() : onDismiss?.()))
}

/** Where phones have it: the way out on the left of two, and last in a column. */
function ordered(buttons: readonly AlertButton[], sideBySide: boolean): AlertButton[] {
  const cancel = buttons.filter(({ style }) => style === 'cancel')
  const others = buttons.filter(({ style }) => style !== 'cancel')
  return sideBySide ? [...cancel, ...others] : [...others, ...cancel]
}
