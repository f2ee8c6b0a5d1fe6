import { existsSync } from 'node:fs'
import { join } from 'node:path'
import { Accounts } from './account/accounts'
import { Backend } from './backend'
import { usage } from './command'
import { messageOf } from './log'
import { readSettings } from './settings'

/** `npx tsx server/admin.ts <command>`: gives the running server a command. Who can read its data folder may do that. */
async function main(args: string[]): Promise<void> {
  const { port, dataDir } = readSettings(process.env)
  const file = join(dataDir, 'kuvi.db')
  if (!args.length || !existsSync(file))
    throw new Error(args.length ? `There is no data in ${dataDir}.` : `Commands:\n  ${usage.join('\n  ')}`)
  const backend = new Backend(file)
  const token = new Accounts(backend).commandToken()
  await backend.close()
  const response = await fetch(`http://localhost:${port}/command`, {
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
