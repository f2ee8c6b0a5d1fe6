import type { Dispatch, SetStateAction } from 'react'

/** One handler a key, made on first use and kept, so that unchanged fields aren't drawn again. */
export class KeyedHelper<Handler> {
  private readonly createHandlerFn: (key: string) => Handler
  private readonly fnz = new Map<string, Handler>()

  constructor(createHandlerFn: (key: string) => Handler) {
    this.createHandlerFn = createHandlerFn
  }

  onEventFor(key: string): Handler {
    const known = this.fnz.get(key)
    if (known) return known
    const handler = this.createHandlerFn(key)
    this.fnz.set(key, handler)
    return handler
  }
}

/** The open field of a form: one entry, or none. */
export type EditingMap = { readonly [field: string]: true | undefined }
type EditingHandler = (open: boolean) => void
type SetEditing = Dispatch<SetStateAction<EditingMap>>

const toggled = (field: string, open: boolean) => (editing: EditingMap) => {
  if (open) return editing[field] ? editing : { [field]: true as const }
  // opening a field closes the one before, whose own report comes only now: it must not close the new one
  return editing[field] ? {} : editing
}

/**
 * Opens one field at a time. `Debounced` is for text fields: when the focus moves on, one reports that it closes and the next that
 * it opens, and only the last report counts.
 */
export class EditingHelper extends KeyedHelper<EditingHandler> {
  static readonly Debounced = class DebouncedEditingHelper extends KeyedHelper<EditingHandler> {
    private debounced: ReturnType<typeof setTimeout> | undefined

    constructor(setEditing: SetEditing) {
      super((field) => (open) => {
        clearTimeout(this.debounced)
        this.debounced = setTimeout(() => setEditing(toggled(field, open)), 35)
      })
    }
  }

  constructor(setEditing: SetEditing) {
    super((field) => (open) => setEditing(toggled(field, open)))
  }
}

export function clearEditing(
  editing: EditingMap | null | undefined,
  helper: KeyedHelper<EditingHandler> | null | undefined,
): void {
  const open = Object.keys(editing ?? {}).find((field) => editing?.[field])
  if (open !== undefined) helper?.onEventFor(open)(false)
}

/** Writes values into a map that a component holds as its state. */
export class StateHelper<Values extends object> extends KeyedHelper<(value: never) => void> {
  protected readonly setValues: (update: (values: Values) => Values) => void

  constructor(setValues: (update: (values: Values) => Values) => void) {
    super((name) => (value: unknown) => setValues((values) => ({ ...values, [name]: value })))
    this.setValues = setValues
  }
}

/** Writes values into the form of a form screen, each change upon the one before. */
export class FormHelper<Form extends object> extends StateHelper<Form> {
  readonly merge = (patch: Partial<Form>): void => this.setValues((form) => ({ ...form, ...patch }))
}
