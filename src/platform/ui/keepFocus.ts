/**
 * For `mousedown` on anything pressable: without it every press first takes the focus from the text field, which closes the row in edit,
 * and the press then opens it again. A press into a text field itself still puts the caret there.
 */
export function keepFocus(event: { target: EventTarget | null; preventDefault(): void }): void {
  if (event.target instanceof Element && event.target.closest('input, textarea, select, [contenteditable="true"]'))
    return
  event.preventDefault()
}
