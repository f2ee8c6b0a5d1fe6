import { ask } from '../overlay'
import { Dialog } from './Dialog'

export interface PromptDialogOptions {
  message?: string | null
  defaultValue?: string
  placeholder?: string
  okLabel?: string
  secure?: boolean
}

/** Asks for a text; null when it was closed without one. */
export async function showPromptDialog(
  title: string,
  { message, defaultValue = '', placeholder, okLabel = 'OK', secure = false }: PromptDialogOptions = {},
  callback?: (text: string | null) => void,
): Promise<string | null> {
  const text = await ask<string | null>(
    (answer) => (
      <Dialog kind="alert" title={title} message={message} onDismiss={() => answer(null)}>
        <form
          onSubmit={(event) => {
            event.preventDefault()
            answer(String(new FormData(event.currentTarget).get('text') ?? ''))
          }}
        >
          <div className="ui-field">
            <input
              name="text"
              data-autofocus
              className="ui-input"
              type={secure ? 'password' : 'text'}
              autoComplete="off"
              defaultValue={defaultValue}
              placeholder={placeholder}
              aria-label={title}
            />
          </div>
          <div className="ui-buttons ui-row">
            <button type="button" className="ui-button ui-cancel" onClick={() => answer(null)}>
              Cancel
            </button>
            <button type="submit" className="ui-button ui-default">
              {okLabel}
            </button>
          </div>
        </form>
      </Dialog>
    ),
    (answer) => answer(null),
  )
  callback?.(text)
  return text
}
