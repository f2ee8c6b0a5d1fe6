/**
 * The record as the tree database keeps it, without fields that hold nothing. The writer's own copy would otherwise differ from
 * everybody else's for good, since the echo of an own write changes nothing.
 */
export function asStored(record: Record<string, unknown>): Record<string, unknown> {
  return (prune(record) ?? {}) as Record<string, unknown>
}

function prune(value: unknown): unknown {
  if (typeof value !== 'object' || value === null) return value ?? undefined
  if (Array.isArray(value)) return value.length ? value : undefined
  const fields = Object.entries(value).flatMap(([name, field]) => {
    const kept = prune(field)
    return kept === undefined ? [] : [[name, kept] as const]
  })
  return fields.length ? Object.fromEntries(fields) : undefined
}
