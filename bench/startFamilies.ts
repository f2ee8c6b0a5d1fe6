import { fork } from 'node:child_process'
import { fileURLToPath } from 'node:url'

export interface FamilyServerOptions {
  /** 0 takes a free one. */
  port: number
  appDir?: string
  /** One family of each size: its records, and the users `anna<size>` and `ben<size>` at home.test with one baby, Mia. */
  sizes: readonly number[]
}

/** Starts the back end with families that have recorded for long. */
export async function startFamilies(options: FamilyServerOptions): Promise<{ url: string; stop(): Promise<void> }> {
  const child = fork(fileURLToPath(new URL('./familyServer.ts', import.meta.url)), [JSON.stringify(options)], {
    execArgv: ['--import', 'tsx'],
  })
  const ended = new Promise((resolve) => child.once('exit', resolve))
  const port = await new Promise((resolve, reject) => {
    child.once('message', resolve)
    child.once('exit', (code) => reject(new Error(`the back end ended with ${code}`)))
  })
  return {
    url: `http://localhost:${port}`,
    async stop() {
      child.disconnect()
      await ended
    },
  }
}
