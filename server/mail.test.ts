import { generateKeyPairSync, sign, X509Certificate } from 'node:crypto'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { text } from 'node:stream/consumers'
import { SMTPServer, type SMTPServerOptions } from 'smtp-server'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { type ServerProcess, startServerProcess } from './testing/serverProcess'
import { askAccounts } from './testing/wire'

/** The server against a real mail server; in a process of its own, since only a new one can be told to trust our certificate. */
const tls = certificate()
let dir: string
let server: ServerProcess | undefined
let smtp: SMTPServer | undefined
beforeEach(() => {
  dir = mkdtempSync(join(tmpdir(), 'kuvi-mail-'))
  writeFileSync(join(dir, 'ca.pem'), tls.cert)
})
afterEach(async () => {
  await server?.stop()
  smtp?.close()
  rmSync(dir, { recursive: true, force: true })
})

const cases: [what: string, scheme: string, options: SMTPServerOptions, trusted: boolean, arrives: boolean][] = [
  ['over TLS', 'smtps', { secure: true }, true, true],
  ['over STARTTLS, with another way to log in', 'smtp', { authMethods: ['LOGIN'] }, true, true],
  ['to a server with an unknown certificate', 'smtp', {}, false, false],
  ['to a server without encryption', 'smtp', { disabledCommands: ['STARTTLS'], allowInsecureAuth: true }, true, false],
]
for (const [what, scheme, options, trusted, arrives] of cases)
  test(`a mail ${what} ${arrives ? 'arrives' : 'fails, and the password stays here'}`, async () => {
    const heard: string[] = []
    const mailServer = new SMTPServer({
      ...tls,
      ...options,
      disableReverseLookup: true,
      onAuth({ username, password }, _, done) {
        heard.push(`${username} ${password}`)
        done(null, { user: username })
      },
      onData(stream, { envelope }, done) {
        void text(stream).then((mail) => {
          heard.push(envelope.rcptTo.map(({ address }) => address).join(' '), mail)
          done()
        })
      },
    })
    smtp = mailServer
    mailServer.on('error', () => {})
    await new Promise<void>((resolve) => mailServer.listen(0, resolve))
    server = await startServerProcess({
      DATA_DIR: dir,
      SMTP_URL: `${scheme}://kuvi:p%40ss@localhost:${(mailServer.server.address() as AddressInfo).port}`,
      ...(trusted ? { NODE_EXTRA_CA_CERTS: join(dir, 'ca.pem') } : {}),
    })
    const email = 'anna@example.org'
    await askAccounts(server.port, 'signUp', { email, password: 'secret1' })
    const { error } = await askAccounts(server.port, 'sendOobCode', { requestType: 'PASSWORD_RESET', email })
    expect(error).toBe(arrives ? undefined : 'Internal error')
    expect(heard).toEqual(arrives ? ['kuvi p@ss', email, expect.stringMatching(/^Message-ID: <.+>/m)] : [])
  })

/** A new certificate for localhost, signed by itself. */
function certificate(): { key: string; cert: string } {
  const der = (tag: number, ...parts: (Buffer | string)[]) => {
    const content = Buffer.concat(parts.map((part) => Buffer.from(part)))
    const { length } = content
    return Buffer.concat([
      Buffer.from(
        length < 128 ? [tag, length] : length < 256 ? [tag, 0x81, length] : [tag, 0x82, length >> 8, length & 255],
      ),
      content,
    ])
  }
  const { publicKey, privateKey } = generateKeyPairSync('ed25519')
  const ed25519 = der(0x30, der(6, Buffer.from([43, 101, 112])))
  const name = der(0x30, der(0x31, der(0x30, der(6, Buffer.from([85, 4, 3])), der(12, 'localhost'))))
  const always = der(0x30, der(23, '700101000000Z'), der(24, '99991231235959Z'))
  const body = der(0x30, der(2, '\x01'), ed25519, name, always, name, publicKey.export({ type: 'spki', format: 'der' }))
  return {
    key: privateKey.export({ type: 'pkcs8', format: 'pem' }).toString(),
    cert: new X509Certificate(der(0x30, body, ed25519, der(3, '\0', sign(null, body, privateKey)))).toString(),
  }
}
