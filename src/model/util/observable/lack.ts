/** What a store doesn't have yet: all that was recorded before, or only the latest, since a sync is late or fails. */
export type Lack = 'past' | 'latest'

const lacks = new WeakMap<object, Lack>()

/** An answer that finds nothing means nothing while its store lacks something. Undefined where the store is whole. */
export const lackOf = (answer: object | null | undefined): Lack | undefined => (answer ? lacks.get(answer) : undefined)

/** A record that is read again is the same object, so what was once said of it is taken back as well. */
export function noteLack(answer: unknown, lack: Lack | undefined): void {
  if (typeof answer !== 'object' || answer === null) return
  if (lack) lacks.set(answer, lack)
  else lacks.delete(answer)
}
