import { alert } from '~/platform/ui'

interface Question {
  title: string
  body?: string
  confirmLabel: string
}

/** Asks before something is lost. Closing the question without an answer is a no. */
export const askToConfirm = ({ title, body, confirmLabel }: Question): Promise<boolean> =>
  new Promise((resolve) => {
    const buttons = [
      { text: 'Cancel', style: 'cancel', onPress: () => resolve(false) },
      { text: confirmLabel, style: 'destructive', onPress: () => resolve(true) },
    ] as const
    // once the press that leads here is over, or it would reach the question as well
    setTimeout(() => alert(title, body, buttons, { onDismiss: () => resolve(false) }), 0)
  })

interface ConfirmDeleteOptions {
  title: string
  body?: string
  deleteLabel?: string
  onConfirm?: () => void
  onDismiss?: () => void
}

/** For removing one picked value, e.g. a food with its details. */
export function showConfirmDeleteDialog({
  title,
  body,
  deleteLabel = 'Remove',
  onConfirm,
  onDismiss,
}: ConfirmDeleteOptions): void {
  void askToConfirm({ title, body, confirmLabel: deleteLabel }).then((isConfirmed) =>
    isConfirmed ? onConfirm?.() : onDismiss?.(),
  )
}
