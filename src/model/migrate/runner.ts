/*
 * Picks the steps above a stored version, runs them one at a time in the order given, then writes
 * the version of the last. Where that version lives is up to the read and write callbacks, which
 * get the same args as the steps. Nothing is sorted here, so the list must ascend.
 */
import type { Logger } from '~/util/log'

export interface Migration<A> {
  readonly version: number
  up(args: A): Promise<void>
}

/** Steps that each run once, in order. The version is stored after the last one, so a run that was cut off is repeated. */
export class MigrationSet<A> {
  private readonly log: Logger
  private readonly stepz: readonly Migration<A>[]
  private readonly read: (args: A) => Promise<unknown>
  private readonly write: (args: A, version: number) => Promise<void>

  constructor(
    log: Logger,
    stepz: readonly Migration<A>[],
    version: { read: (args: A) => Promise<unknown>; write: (args: A, version: number) => Promise<void> },
  ) {
    this.log = log
    this.stepz = stepz
    this.read = version.read
    this.write = version.write
  }

  async migrationzToRun(args: A): Promise<readonly Migration<A>[]> {
    // Nothing stored counts as 0, so all steps above 0 run; a stored 133 leaves only those from
    // 134 up.
    const version = Number((await this.read(args)) ?? 0)
    return this.stepz.filter((step) => step.version > version)
  }

  async checkNeedsMigrate(args: A): Promise<boolean> {
    return (await this.migrationzToRun(args)).length > 0
  }

  async migrate(args: A): Promise<void> {
    const stepz = await this.migrationzToRun(args)
    for (const { version, up } of stepz) {
      this.log.info(`up ${version}`)
      // A step that throws ends the run before the write, so the steps before it run again next
      // time and must bear that.
      await up(args)
      this.log.info(`up ${version}...done`)
    }
    const last = stepz.at(-1)
    if (last) await this.write(args, last.version)
  }
}
