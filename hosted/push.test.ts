import { expect, test, vi } from 'vitest'
import { nullLogger } from '../server/log'
import { createFamily, invite, outcome, startTestServer, until } from '../server/testing/kit'
import { startPushService } from '../server/testing/pushService'
import { inboxOf } from '../src/commons/pushToken'
import type { Alert } from '../src/commons/reminder/schedule'
import type { Auth } from '../src/platform/backend'
import { createScheduleClient } from '../src/platform/firebase/scheduleClient'
import { range } from '../src/util/list'
import { connect } from './services'
import type { startServer } from './testing/standIn'

const NOW = Date.parse('2027-03-13T14:00:10Z')

/** Anna, a push service, and the machines that run the functions. */
async function openPhone() {
  let passedMs = 0
  const service = await startPushService()
  const servers = await startTestServer({ now: () => NOW + passedMs, webPush: { allowedOrigin: service.origin } })
  const { machines } = servers.server as unknown as Awaited<ReturnType<typeof startServer>>
  const anna = await servers.join('anna')
  const client = createScheduleClient(`${servers.server.url}/push`, anna.auth as unknown as Auth)
  return {
    anna,
    machines,
    pass(ms: number) {
      passedMs += ms
    },
    async handIn(ids: string[], given: Partial<Alert> = {}, mailbox = service.subscribe()) {
      const { subscription } = mailbox
      const alerts = ids.map((id) => ({
        ...{ notification: { id, title: '', body: '', data: {} }, dueMs: NOW - 10_000 },
        ...given,
      }))
      await client.handIn({ subscription, device: '', timeZone: 'UTC', plans: [], alerts })
      return mailbox
    },
    async close() {
      await servers.stop()
      await service.close()
    },
  }
}

test('an alert is sent once, however many machines look for it', async () => {
  const { close, handIn, machines } = await openPhone()
  const ids = Array.from({ length: 8 }, (_, i) => `alert${i}`)
  const devices = [await handIn(ids), await handIn(ids)]
  await Promise.all([1, 2, 3].map(() => machines.call('remind', '', {})))
  for (const { messages } of devices) expect(messages.map(({ notification }) => notification.id).sort()).toEqual(ids)
  await close()
})

test('each minute looks at a device once, however often it has handed in its reminders', async () => {
  const { anna, close, handIn } = await openPhone()
  const mailbox = await handIn(['a'])
  for (const i of range(5)) await handIn(['a'], { dueMs: NOW + i }, mailbox)
  const { database } = connect(nullLogger, Date.now, { databaseURL: String(anna.database.ref()) }, 'times')
  expect((await database.ref('schedulezByTime').get()).numChildren()).toBe(1)
  database.goOffline()
  await close()
})

test('addresses that hang hold up nobody’s next minute, and what a run leaves comes with the next one', async () => {
  const { close, handIn, machines, pass } = await openPhone()
  const devices = [await handIn(['a']), await handIn(['a']), await handIn(['a']), await handIn(['a'])]
  const count = (what: 'messages' | 'requests') => devices.reduce((sum, device) => sum + device[what].length, 0)
  for (const device of devices) device.status = 0
  const run = machines.call('remind', '', {})
  // an account has three places
  await until(() => count('requests') === 3)
  pass(60_000)
  await run
  expect(count('requests')).toBe(3)
  for (const device of devices) device.status = 201
  await machines.call('remind', '', {})
  expect(count('messages')).toBe(1)
  pass(300_000)
  await machines.call('remind', '', {})
  expect(devices.map(({ messages }) => messages.length)).toEqual([1, 1, 1, 1])
  await close()
})

test('a timer isn’t told of once its end has been saved, although nobody has taken that in yet', async () => {
  const { anna, close, handIn, machines } = await openPhone()
  await createFamily(anna, 'F')
  const { messages } = await handIn(['a'], { familyKey: 'F', timerTrackKey: 't' })
  vi.spyOn(machines, 'created').mockReturnValue()
  const queue = anna.database.ref(`instreamz/familyz/F/trackz/${anna.uid}`)
  await queue.push().set({ value: { t: { type: 'SLEEP', beginDt: 1, endDt: 2, updateDt: 1, etag: 'a' } } })
  await machines.call('remind', '', {})
  expect(messages).toEqual([])
  await close()
})

test('only their own devices read push messages, and nobody the tokens', async () => {
  const servers = await startTestServer()
  const [anna, ben] = [await servers.join('anna'), await servers.join('ben')]
  await createFamily(anna, 'F')
  await invite(anna, ben, 'F')
  const push = async (path: string, method: string) => {
    const headers = { Authorization: `Bearer ${await anna.auth.currentUser?.getIdToken()}` }
    return fetch(`${servers.server.url}/push/${path}`, { method, headers })
  }
  const { token } = (await (await push('token', 'POST')).json()) as { token: string }
  expect((await push(`topic/family.F?token=${token}`, 'PUT')).status).toBe(204)
  const queue = ben.database.ref(`instreamz/familyz/F/trackz/${ben.uid}`)
  await queue.push().set({ value: { t: { type: 'FEED', beginDt: 1, updateDt: 1, etag: 'a' } } })
  const inbox = inboxOf(anna.uid, token)
  const message = { type: 'reminderFeedGapDay', familyKey: 'F' }
  await until(async () => (await anna.database.ref(inbox).get()).exists())
  expect(Object.values((await anna.database.ref(`${inbox}/F`).get()).val())).toEqual([message])
  expect(await outcome(ben.database.ref(inbox).get())).toContain('denied')
  for (const { database } of [anna, ben])
    expect(await outcome(database.ref('familyz/F/pushz').get())).toContain('denied')
  await anna.call('/family/detachUser', { familyKey: 'F', userKey: anna.uid })
  expect((await anna.database.ref(inbox).get()).val()).toBeNull()
  await servers.stop()
})
