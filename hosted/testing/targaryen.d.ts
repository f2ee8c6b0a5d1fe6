declare module 'targaryen' {
  interface Outcome {
    readonly allowed: boolean
    /** Each rule that was asked, with what it said. */
    readonly info: string
    readonly newDatabase: Rulebook
  }
  interface Rulebook {
    as(auth: object): Rulebook
    read(path: string): Outcome
    update(path: string, changes: object): Outcome
    snapshot(path: string): { exists(): boolean }
    with(changes: { data: unknown }): Rulebook
    readonly root: { $merge(path: string, changes: object): unknown }
  }
  const targaryen: { database(rules: object, data: unknown): Rulebook }
  export default targaryen
}
