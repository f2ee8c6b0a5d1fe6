import { useState } from 'react'

/**
 * What typing counts from: the value as it stood before the first key in the `open` field. Each key replaces what the key before has
 * made of it, or "90" minutes would add the hour of the "9" to that of the "90". Until the first key it is the present value, since
 * another caregiver's change may still come in.
 * `hold` is called with every key; given another value, further keys count from that.
 */
export function useBeforeTyping<Value>(value: Value, open: unknown): [before: Value, hold: (from?: Value) => void] {
  const [typing, setTyping] = useState<{ before: Value; open: unknown } | null>(null)
  const isOver = typing !== null && typing.open !== open
  if (isOver) setTyping(null)
  const before = typing && !isOver ? typing.before : value
  return [before, (from = before) => setTyping({ before: from, open })]
}
