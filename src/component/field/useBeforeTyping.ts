import { useState } from 'react'

/**
 * What typing counts from: the value as it stood before the first key in the `open` field. "90" minutes become 1 h 30, and the next 0
 * makes them 900: it must not add to that hour. Until the first key it is the present value, since another caregiver's change may still
 * come in.
 * `hold` is called with every key; given another value, further keys count from that. `release` lets them count from the present value
 * again, for a field that is left without being closed.
 */
export function useBeforeTyping<Value>(
  value: Value,
  open: string | boolean | null,
): [before: Value, hold: (from?: Value) => void, release: () => void] {
  const [typing, setTyping] = useState<{ before: Value; open: typeof open } | null>(null)
  const isOver = typing !== null && (!open || typing.open !== open)
  if (isOver) setTyping(null)
  const before = typing && !isOver ? typing.before : value
  return [before, (from = before) => setTyping({ before: from, open }), () => setTyping(null)]
}
