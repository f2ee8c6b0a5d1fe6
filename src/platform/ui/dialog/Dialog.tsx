import { type KeyboardEvent, type ReactNode, useEffect, useId, useRef } from 'react'

export interface DialogProps {
  kind: 'alert' | 'sheet'
  title?: string | null
  message?: string | null
  /** A press beside the dialog. */
  onDismiss: () => void
  children: ReactNode
}

/** The frame of every dialog: the dimmed ground, the panel, the focus kept inside. */
export function Dialog({ kind, title, message, onDismiss, children }: DialogProps) {
  const panel = useRef<HTMLDivElement>(null)
  const id = useId()

  useEffect(() => {
    const before = document.activeElement
    const first = panel.current?.querySelector<HTMLElement>('[data-autofocus]') ?? panel.current
    first?.focus({ preventScroll: true })
    return () => {
      // whoever has gone on while the dialog slid away keeps their place, and doesn't press what had opened it once more
      if (document.activeElement !== document.body) return
      // a text field isn't given the focus back: its keyboard would open again, and its row with it
      if (before instanceof HTMLElement && before.isConnected && !before.matches('input, textarea, select'))
        before.focus({ preventScroll: true })
    }
  }, [])

  return (
    <div className={`ui-overlay ui-overlay-${kind}`}>
      {/* biome-ignore lint/a11y/noStaticElementInteractions: Escape does the same by keyboard */}
      {/* biome-ignore lint/a11y/useKeyWithClickEvents: as above */}
      <div className="ui-scrim" data-testid="dialogScrim" onClick={onDismiss} />
      {/* biome-ignore lint/a11y/useAriaPropsSupportedByRole: both roles are dialogs */}
      {/* biome-ignore lint/a11y/noStaticElementInteractions: as above */}
      <div
        ref={panel}
        className={`ui-${kind}`}
        role={kind === 'alert' ? 'alertdialog' : 'dialog'}
        aria-modal="true"
        aria-labelledby={title ? `${id}t` : undefined}
        aria-describedby={message ? `${id}m` : undefined}
        tabIndex={-1}
        onKeyDown={keepFocusInside}
      >
        {(title || message) && (
          <div className="ui-head">
            {title && (
              <div className="ui-title" id={`${id}t`}>
                {title}
              </div>
            )}
            {message && (
              <div className="ui-message" id={`${id}m`}>
                {message}
              </div>
            )}
          </div>
        )}
        {children}
      </div>
    </div>
  )
}

function keepFocusInside(event: KeyboardEvent<HTMLDivElement>): void {
  if (event.key !== 'Tab') return
  const stops = [...event.currentTarget.querySelectorAll<HTMLElement>('button, input, select, [tabindex="0"]')].filter(
    (each) => !each.hasAttribute('disabled'),
  )
  const at = stops.indexOf(document.activeElement as HTMLElement)
  const next = event.shiftKey ? (at <= 0 ? stops.length - 1 : at - 1) : (at + 1) % stops.length
  event.preventDefault()
  stops[next]?.focus()
}
