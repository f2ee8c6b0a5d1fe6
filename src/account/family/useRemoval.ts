import { useRef, useState } from 'react'
import { tagEvent } from '~/client/tag'
import { handlingFormError } from '~/component'
import { askToConfirm } from '~/kit/sheet/askToConfirm'
import { useNavigation } from '~/navigation'
import type { FormErrorMap } from '~/util/formError'

interface Removal {
  /** Counted with the answer to the question. */
  event: string
  title: string
  body: string
  remove(): Promise<unknown> | undefined
  onFailure(formError: FormErrorMap): void
}

/** Asks, has the back end remove somebody from a family, and leaves the screen. One at a time. */
export function useRemoval(): [isRemoving: boolean, start: (removal: Removal) => Promise<void>] {
  const navigation = useNavigation()
  const [isRemoving, setRemoving] = useState(false)
  const isRunning = useRef(false)
  const run = async ({ body, event, onFailure, remove, title }: Removal) => {
    if (!(await askToConfirm({ body, confirmLabel: 'Remove', title }))) return tagEvent(event, { result: 'cancel' })
    tagEvent(event)
    setRemoving(true)
    await handlingFormError(async () => {
      await remove()
      // whoever didn't wait has gone back already
      if (navigation.isFocused()) navigation.goBack()
    }, onFailure)
  }
  const start = async (removal: Removal) => {
    if (isRunning.current) return
    isRunning.current = true
    try {
      await run(removal)
    } finally {
      isRunning.current = false
      setRemoving(false)
    }
  }
  return [isRemoving, start]
}
