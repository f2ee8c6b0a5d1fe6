import { ask } from '../overlay'
import { Dialog } from './Dialog'

export interface SelectDialogOptions {
  title?: string | null
  message?: string | null
  tintColor?: string
  destructiveButtonIndex?: number
}

/** A sheet of choices. The chosen index, or null when it was closed, goes to the callback and to the promise. */
export async function showSelectDialog(
  entries: readonly string[],
  { title, message, tintColor, destructiveButtonIndex }: SelectDialogOptions = {},
  callback?: (index: number | null) => void,
): Promise<number | null> {
  const index = await ask<number | null>(
    (answer) => (
      <Dialog kind="sheet" title={title} message={message} onDismiss={() => answer(null)}>
        <div className="ui-choices">
          {entries.map((entry, index) => (
            <button
              // biome-ignore lint/suspicious/noArrayIndexKey: the entries of an open sheet never change, and two may read alike
              key={index}
              type="button"
              className={index === destructiveButtonIndex ? 'ui-button ui-destructive' : 'ui-button ui-default'}
              style={tintColor && index !== destructiveButtonIndex ? { color: tintColor } : undefined}
              onClick={() => answer(index)}
            >
              {entry}
            </button>
          ))}
        </div>
        <button
          type="button"
          className="ui-button ui-apart ui-cancel"
          style={tintColor ? { color: tintColor } : undefined}
          onClick={() => answer(null)}
        >
          Cancel
        </button>
      </Dialog>
    ),
    (answer) => answer(null),
  )
  callback?.(index)
  return index
}
