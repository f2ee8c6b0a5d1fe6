import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, afterEach, beforeAll, expect, test, vi } from 'vitest'
import { range } from '../src/util/list'
import { Client } from './realtime/client'
import { createFamily, invite, outcome, type Phone, startTestServer, type TestServer, until } from './testing/kit'
import { askAccounts, Wire } from './testing/wire'

/** Ways into a family, or of staying in it, that must be shut. */
let servers: TestServer
let port: number
let owner: Phone
beforeAll(async () => {
  // it stands still, so that a token and the end of its session fall into the same moment
  const now = Date.now()
  servers = await startTestServer({ now: () => now })
  port = servers.server.port
  owner = await servers.join('owner')
  await createFamily(owner, 'F')
})
afterEach(() => vi.restoreAllMocks())
afterAll(() => servers.stop())

const tokenOf = async (phone: Phone) => (await phone.auth.currentUser?.getIdToken()) ?? ''
async function caregiver(name: string) {
  const phone = await servers.join(name)
  await invite(owner, phone, 'F')
  return { phone, wire: await Wire.open(port, await tokenOf(phone)) }
}
const remove = ({ uid }: Phone) => owner.call('/family/detachUser', { familyKey: 'F', userKey: uid })
const ended = (wire: Wire) => until(() => wire.closed || wire.events.some(({ a }) => a === 'c' || a === 'ac'))

test.each(['ben@mail.test\0x', 'ben\ud800@mail.test'])(
  '%j, which would be read back as another, is no address',
  async (email) => {
    expect((await askAccounts(port, 'signUp', { email, password: 'secret1' })).error).toBe('INVALID_EMAIL')
  },
)

test('nobody changes their address to look for invitations', async () => {
  await inviteAddress(owner, 'awaited@example.org')
  const idToken = await tokenOf(await servers.join('searcher'))
  const { error } = await askAccounts(port, 'update', { email: 'awaited@example.org', idToken })
  const wire = await Wire.open(port, idToken)
  const opened = await wire.ask('q', { p: 'familyInvitez/awaited%40example%2Eorg' })
  expect([error, opened]).toEqual(['OPERATION_NOT_ALLOWED', 'permission_denied'])
})

test('a listener with a tag that can never be sent is refused', async () => {
  const { wire } = await caregiver('deep')
  for (const tag of [`${'['.repeat(4000)}${']'.repeat(4000)}`, '{}'])
    expect(await wire.ask('q', `{"p":"familyz/F/userKeyz","q":{"l":9},"t":${tag}}`)).toBe('invalid_data')
})

test('a listener that fails keeps nobody from hearing of a removal, and nobody in the family', async () => {
  const [broken, removed, other] = [await caregiver('broken'), await caregiver('removed'), await caregiver('other')]
  for (const { wire } of [broken, removed, other]) await wire.ask('q', { p: 'familyz/F/userKeyz' })
  const { push } = Client.prototype
  vi.spyOn(Client.prototype, 'push').mockImplementation(function (this: Client, message) {
    if (this.session.user?.uid === broken.phone.uid && JSON.stringify(message).includes('userKeyz'))
      throw new Error('broken')
    push.call(this, message)
  })
  await remove(removed.phone)
  await ended(removed.wire)
  await until(() => broken.wire.closed && other.wire.events.length === 2)
})

test('a new password ends what other devices have open, and their tokens', async () => {
  const { phone, wire } = await caregiver('robbed')
  const stolen = await tokenOf(phone)
  const name = `userz/${phone.uid}/_/name`
  await wire.ask('o', { p: name, d: 'Thief' })
  const { idToken } = await askAccounts(port, 'update', { idToken: stolen, password: 'another1' })
  const write = (on: Wire) => on.ask('p', { p: 'familyz/F/childz/mia/name', d: 'Mia' })
  expect(await write(wire)).toBe('permission_denied')
  expect(await wire.ask('auth', { cred: stolen })).toBe('invalid_token')
  const own = await Wire.open(port, idToken)
  expect([await write(own), await own.ask('q', { p: name })]).toEqual(['ok', 'ok'])
  expect(own.events).toMatchObject([{ b: { p: name, d: null } }])
})

test('a log-in with the old password that is under way when it changes is refused', async () => {
  const { accounts } = servers.server
  const account = await accounts.register('raced@example.org', 'secret1')
  const changed = accounts.setPassword(account, 'another1')
  await expect(accounts.logIn('raced@example.org', 'secret1')).rejects.toThrow('INVALID_PASSWORD')
  await changed
})

const inviteAddress = (by: Phone, email: string, familyKey = 'F') =>
  by.call('/familyInvite/create', { email, familyKey, name: 'N' })

test('who is no longer invited stops hearing of the inviter', async () => {
  await inviteAddress(owner, 'withdrawn@example.org')
  const wire = await Wire.open(port, await tokenOf(await servers.join('withdrawn')))
  expect(await wire.ask('q', { p: `userz/${owner.uid}/_` })).toBe('ok')
  await owner.call('/familyInvite/delete', { familyKey: 'F', familyInviteKey: 'withdrawn%40example%2Eorg' })
  await ended(wire)
})

const ends: [what: string, end: (phone: Phone) => Promise<unknown>][] = [
  ['removal', remove],
  ['deletion', (phone) => phone.call('/user/delete')],
]
test.each(ends)('invitations end with their sender’s %s, and those of others stay', async (name, end) => {
  const { phone } = await caregiver(name)
  await inviteAddress(phone, `${name}2@example.org`)
  await inviteAddress(owner, `${name}3@example.org`)
  await end(phone)
  const joins = async (who: string) => outcome((await servers.join(who)).call('/familyInvite/join', { familyKey: 'F' }))
  expect([await joins(`${name}2`), await joins(`${name}3`)]).toEqual(['functions/not-found', 'ok'])
})

test('an address gets few invitation mails in a day, and an account sends only so many', async () => {
  const spammer = await servers.join('spammer')
  await createFamily(spammer, 'S')
  const results: string[] = []
  for (const _ of range(60)) results.push(await outcome(inviteAddress(spammer, 'victim@example.org', 'S')))
  expect([results[49], results[50]]).toEqual(['ok', 'functions/resource-exhausted'])
  const outbox = join(servers.dataDir, 'outbox')
  const mails = () =>
    readdirSync(outbox).filter(
      (name) => name.endsWith('.json') && readFileSync(join(outbox, name), 'utf8').includes('victim@'),
    )
  await expect.poll(mails, { timeout: 10_000 }).toHaveLength(5)
  // which keeps nobody from inviting that person
  await invite(owner, await servers.join('victim'), 'F')
})
