import { mkdirSync, writeFileSync } from 'node:fs'
import type { AddressInfo } from 'node:net'
import { join } from 'node:path'
import { text } from 'node:stream/consumers'
import { SMTPServer } from 'smtp-server'

/** Leaves each mail as a file in the folder. */
export async function startMailServer(dir: string): Promise<{ url: string; close(): void }> {
  mkdirSync(dir, { recursive: true })
  let count = 0
  const smtp = new SMTPServer({
    disabledCommands: ['AUTH', 'STARTTLS'],
    disableReverseLookup: true,
    onData(stream, { envelope }, done) {
      void text(stream).then((mail) => {
        const to = envelope.rcptTo[0]?.address
        writeFileSync(join(dir, `sent${count++}.json`), JSON.stringify({ to, mail }))
        done()
      })
    },
  })
  await new Promise<void>((done) => smtp.listen(0, done))
  return { url: `smtp://localhost:${(smtp.server.address() as AddressInfo).port}`, close: () => smtp.close() }
}
