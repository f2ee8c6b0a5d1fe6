const cache = new WeakMap<object, Map<string, { inputs: readonly unknown[]; value: unknown }>>()

/** A value kept on its owner under a name, computed again only when one of the inputs is another one. */
export function memoValue<const I extends readonly unknown[], T>(
  owner: object,
  name: string,
  inputs: I,
  compute: (...inputs: I) => T,
): T {
  const values = cache.get(owner) ?? new Map()
  cache.set(owner, values)
  const known = values.get(name)
  if (
    known &&
    known.inputs.length === inputs.length &&
    known.inputs.every((input: unknown, i: number) => Object.is(input, inputs[i]))
  )
    return known.value as T
  const value = compute(...inputs)
  values.set(name, { inputs, value })
  return value
}
