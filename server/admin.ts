import { existsSync } from 'node:fs'
import { join, resolve } from 'node:path'
import { Signer } from './account/token'
import { backUp } from './backup'
import { usage } from './command'
import { messageOf } from './log'
import { localUrl, readSettings } from './settings'

const backupUsage = 'backup <new folder>: copies the data there; the server may go on running'

/** `npx tsx server/admin.ts <command>`: gives the running server a command. Who can read its data folder may do that. */
async function main(args: string[]): Promise<void> {
  const { host, port, dataDir } = readSettings(process.env)
  const file = join(dataDir, 'kuvi.db')
  if (!args.length || !existsSync(file))
    throw new Error(
      args.length ? `There is no data in ${dataDir}.` : `Commands:\n  ${[...usage, backupUsage].join('\n  ')}`,
    )
  if (args[0] === 'backup') {
    if (!args[1]) throw new Error(backupUsage)
    // a copy of the data holds everybody's records: only this user of the machine may read its files
    process.umask(0o077)
    return backUp(dataDir, resolve(args[1]))
  }
  const token = Signer.peek(file).commandToken(Date.now())
  const response = await fetch(`${localUrl(host, port)}/command`, {
    method: 'POST',
    headers: { Authorization: `Bearer ${token}` },
    body: JSON.stringify({ args }),
  }).catch(() => {
    throw new Error(`No server answers on port ${port}.`)
  })
  const answer = (await response.json()) as { error?: string }
  if (!response.ok) throw new Error(answer.error)
  console.log(JSON.stringify(answer, null, 2))
}

main(process.argv.slice(2)).catch((error: unknown) => {
  console.error(messageOf(error))
  process.exitCode = 1
})
