/** Enters a section under its id and gives the remover, which leaves alone a later section that has taken the id over. */
export function register<T>(registry: Map<string, T>, id: string, entry: T): () => void {
  registry.set(id, entry)
  return () => {
    if (registry.get(id) === entry) registry.delete(id)
  }
}
