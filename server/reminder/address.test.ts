import { afterAll, beforeAll, expect, test } from 'vitest'
import { Backend } from '../backend'
import { startPushService } from '../testing/pushService'
import { isPushAddress, publicLookup } from './address'
import { WebPush } from './WebPush'

let service: Awaited<ReturnType<typeof startPushService>>
beforeAll(async () => {
  service = await startPushService()
})
afterAll(() => service.close())

test.each([
  'http://push.example.org/a',
  'push.example.org/a',
  'https://user:secret@push.example.org/a',
  'https://localhost/a',
  'https://app.localhost./a',
  'https://printer/a',
  'https://127.0.0.1/a',
  'https://2130706433/a',
  'https://0x7f.1/a',
  'https://0.0.0.0/a',
  'https://10.1.2.3/a',
  'https://100.64.0.1/a',
  'https://172.31.0.1/a',
  'https://192.168.1.1/a',
  'https://169.254.169.254/a',
  'https://[::1]/a',
  'https://[::ffff:127.0.0.1]/a',
  'https://[fd00::1]/a',
  'https://[fe80::1]/a',
  'https://[2002:7f00:1::]/a',
])('%s is no push address', (address) => expect(isPushAddress(address)).toBe(false))

test.each(['https://push.example.org/a?b=c', 'https://172.32.0.1:8443/a', 'https://[2a00::1]/a'])(
  '%s is one',
  (address) => expect(isPushAddress(address)).toBe(true),
)

const leadingTo =
  (...addresses: string[]) =>
  async () =>
    addresses.map((address) => ({ address, family: address.includes(':') ? 6 : 4 }))

test.each([
  [['172.32.0.1', '2a00::1'], true],
  [['172.32.0.1', '10.0.0.1'], false],
  [['::ffff:10.0.0.1'], false],
  [[], false],
])('a name that leads to %j may be called: %s', async (addresses, expected) => {
  const lookup = publicLookup(leadingTo(...addresses))
  const found = await new Promise((done) =>
    lookup('push.example.org', { all: true }, (error, all) => done(error ?? all)),
  )
  expect(found).toEqual(expected ? await leadingTo(...addresses)() : expect.any(Error))
})

test.each(['push.example.org', '127.0.0.1'])('%s, which leads to this machine, is never connected to', async (host) => {
  const backend = new Backend(':memory:')
  const webPush = WebPush.open(backend, 'mailto:kuvi@example.org', { resolve: leadingTo('127.0.0.1') })
  const { keys } = service.subscribe().subscription
  const outcome = await webPush.send({ endpoint: `https://${host}:${service.port}/a`, keys }, {}, 1000)
  expect([outcome, service.connections()]).toEqual(['refused', 0])
  await backend.close()
})
