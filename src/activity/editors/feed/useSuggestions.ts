import { useState } from 'react'
import type { Amount } from '~/commons/fields'
import { useRecentFeedBottleVolumez } from '~/component/model'
import { type EditorForm, type EditorProps, isCreate } from '~/kit/editor'
import { type BottleAmount, type BottleExtra, bottleAmounts } from './bottle'

export interface Suggestions {
  /** The baby's last amount, while it is on offer. */
  of(name: BottleAmount): Amount | undefined
  accept(name: BottleAmount): void
}

/** A new bottle offers the last amounts. One that was taken, or whose field was opened, doesn't come back. */
export function useSuggestions(editor: EditorProps<EditorForm, BottleExtra>): Suggestions {
  const { editing, extraData, form, merge } = editor
  const [done, setDone] = useState<readonly BottleAmount[]>([])
  const opened = bottleAmounts.find((name) => editing[name] && !done.includes(name))
  if (opened) setDone([...done, opened])
  // another caregiver's bottle may arrive while the sheet is open
  const recent = useRecentFeedBottleVolumez(editor).recentFeedBottleVolumez ?? extraData?.recentFeedBottleVolumez
  return {
    of(name) {
      const value = isCreate(editor) && !form[name] && !done.includes(name) && recent?.[name]
      return value ? [value, recent[`${name}UnitKey`] ?? undefined] : undefined
    },
    accept(name) {
      merge({ [name]: recent?.[name], [`${name}UnitKey`]: recent?.[`${name}UnitKey`] })
      setDone([...done, name])
    },
  }
}
