declare module 'targaryen' {
  interface Outcome {
    readonly allowed: boolean
    /** Each rule that was asked, with what it said. */
    readonly info: string
  }
  interface Rulebook {
    as(auth: object): Rulebook
    read(path: string): Outcome
    snapshot(path: string): { exists(): boolean }
    with(changes: { data: unknown }): Rulebook
    readonly root: object
    readonly rules: { tryWrite(path: string, before: Rulebook, after: Rulebook, value: unknown): Outcome }
  }
  const targaryen: { database(rules: object, data: unknown): Rulebook }
  export default targaryen
}
