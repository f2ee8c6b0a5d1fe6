import { useState } from 'react'

/**
 * What typing counts from: the value as it stood before the first key in the `open` field. Each key replaces what the key before has
 * made of it: on the way to "900" minutes, the hour of the "90" would count twice. Until the first key it is the present value, since
 * another caregiver's change may still come in.
 * `hold` is called with every key; given another value, further keys count from that.
 */
export function useBeforeTyping<Value>(
  value: Value,
  open: string | boolean | null,
): [before: Value, hold: (from?: Value) => void] {
  const [typing, setTyping] = useState<{ before: Value; open: typeof open } | null>(null)
  const isOver = typing !== null && (!open || typing.open !== open)
  if (isOver) setTyping(null)
  const before = typing && !isOver ? typing.before : value
  return [before, (from = before) => setTyping({ before: from, open })]
}
