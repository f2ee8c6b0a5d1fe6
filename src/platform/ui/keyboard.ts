import { EventEmitter } from '~/util/emitter'

export interface FocusedField {
  node: HTMLElement
  /** Names the accessory bar that the field wants. */
  inputAccessoryViewID: string | null
}

export type KeyboardEvents = {
  didShow: []
  didHide: []
  /** A text field gained or lost the focus; with the id of the accessory bar that it names. */
  focus: [inputAccessoryViewID: string | null]
  blur: [inputAccessoryViewID: string | null]
}

const events = new EventEmitter<KeyboardEvents>()
let field: FocusedField | null = null
let shown = false

/** The on-screen keyboard. A browser doesn't say when it opens: it counts as shown while a text field has the focus. */
export const keyboard = {
  on: <K extends keyof KeyboardEvents>(event: K, handler: (...args: KeyboardEvents[K]) => void): (() => void) => {
    events.on(event, handler)
    return () => events.off(event, handler)
  },
  off: <K extends keyof KeyboardEvents>(event: K, handler: (...args: KeyboardEvents[K]) => void): void => {
    events.off(event, handler)
  },
  isShown: () => shown,
  focusedField: () => field,
  dismiss(): void {
    const node = field?.node
    if (!node) return
    // the focus may be in the field's bar, which goes now: keys are to go on from the field
    if (document.activeElement !== node) node.focus({ preventScroll: true })
    node.blur()
  },
}

/** `TextInput` reports here. */
export function fieldFocused(next: FocusedField): void {
  field = next
  events.emit('focus', next.inputAccessoryViewID)
  if (shown) return
  shown = true
  events.emit('didShow')
}

export function fieldBlurred(node: HTMLElement): void {
  if (field?.node !== node) return
  const { inputAccessoryViewID } = field
  field = null
  events.emit('blur', inputAccessoryViewID)
  // the next field gains the focus only after this one lost it: the keyboard stays open between them
  setTimeout(() => {
    if (field || !shown) return
    shown = false
    events.emit('didHide')
  }, 0)
}
