import { beforeEach, describe, expect, test, vi } from 'vitest'
import type { Reminder } from '~/commons/reminder/types'
import type { Track } from '~/commons/types'
import type { ListedChild } from '~/model/childType'
import type { TrackSummaryValue } from '~/model/familyModel/read/summary'
import { ModelEmitter } from '~/model/util/observable'
import type { MemoryPlatform } from '~/platform/memory'
import { emoji } from '~/util/char'
import { HOUR } from '~/util/date'
import type { Dict } from '~/util/value'
import type { FamilyUserConfig } from './mergedModelz'

const at = (hour: number) => new Date(2026, 2, 10, hour)
const mia = { key: 'mia', familyKey: 'f1', childTypeKey: 'CHILD', name: 'Mia' } as ListedChild
const fed = { trackTypeKey: 'FEED.BOTTLE', trackGroupKey: 'FEED', beginDt: at(10) } as Track

class Fixed<T> extends ModelEmitter<T> {
  constructor(value: T) {
    super()
    this.value = value
  }
}

describe.each(['ios', 'android'] as const)('on %s', (os) => {
  let phone: MemoryPlatform
  /** What stood in the tray, whenever that changed. */
  let tray: string[]
  let plan: (onHidden?: () => void) => Promise<void>
  let saveReminder: (key: string, reminder: Reminder) => Promise<unknown>
  let configz: Dict<FamilyUserConfig>

  beforeEach(async () => {
    // the app's modules look at the system only once
    vi.resetModules()
    const [{ installPlatform }, { memoryPlatform }] = await Promise.all([
      import('~/platform'),
      import('~/platform/memory'),
    ])
    phone = memoryPlatform({ os })
    installPlatform(phone)
    const [{ ReminderzSubModel }, { ReminderzModel }, { reminderQueue }, nativeN10n] = await Promise.all([
      import('./ReminderzSubModel'),
      import('~/model/reminder/reminderzModel'),
      import('~/model/reminder/MultiNotificationHelper'),
      import('~/native/notification'),
    ])
    const reminderz = new ReminderzModel('anna')
    const day = { FEED: { minDt: at(0), trackz: [fed] } } as TrackSummaryValue
    const owner = {
      childz: () => new Fixed([mia]),
      childzTrackSummaryDayz: () => new Fixed({ mia: day }),
      familyUserConfigz: () => new Fixed(configz),
      reminderz: () => reminderz,
    }
    configz = {}
    saveReminder = (key, reminder) => reminderz.setItem(key, reminder)
    phone.turnClock(at(10))
    await reminderz.setItem('r1', {
      type: 'FEED_GAP_DAY',
      childKey: 'mia',
      familyKey: 'f1',
      duration: 3 * HOUR,
      nightBeginEnd: { begin: { hours: 23 }, end: { hours: 7 } },
      notificationKey: '7',
    })
    plan = async (onHidden) => {
      const hideReminderNotificationz = vi.fn(async (keyz: readonly string[]) => {
        await nativeN10n.hideReminderNotificationz(keyz)
        onHidden?.()
      })
      const planner = new ReminderzSubModel(owner, { nativeN10n: { ...nativeN10n, hideReminderNotificationz } })
      await planner.open()
      await vi.waitFor(() => expect(hideReminderNotificationz).toHaveBeenCalled())
      await reminderQueue.add(() => undefined)
      await planner.close()
    }
    await plan()
    tray = []
    phone.notifications.tray.subscribe(() => {
      const shown = phone.notifications.tray.get().displayed.map(({ id }) => id)
      if (shown.join() !== (tray.at(-1) ?? '')) tray.push(shown.join())
    })
  })

  test('a reminder that falls due while the reminders are planned anew rings, and stands', async () => {
    await plan(() => phone.turnClock(at(13)))
    expect(tray).toEqual(['7'])
  })

  test('so does one whose timer is late', async () => {
    const { setClock } = await import('~/util/clock')
    setClock(() => Number(at(13)))
    await plan()
    expect(tray).toEqual(['7'])
  })

  test('naps at fixed times ring under the baby’s present name, and not while "Sleep" is off', async () => {
    const pending = async () => {
      await plan()
      const waiting = await phone.notifications.pending()
      return waiting.flatMap(({ notification: { body, id } }) => (id === '7' ? [] : [body])).sort()
    }
    await saveReminder('r2', {
      type: 'SLEEP_GAP_DAY',
      scheduleTypeKey: 'FIXED',
      childKey: 'mia',
      childName: 'Your baby',
      familyKey: 'f1',
      nightBeginEnd: { begin: { hours: 19 }, end: { hours: 7 } },
      notificationKeyz: ['8', '9'],
      scheduleTimePartialz: [{ hours: 12 }],
    })
    const named = [`${emoji.bed} Bedtime Reminder for Mia`, `${emoji.bed} Nap Reminder for Mia`]
    expect(await pending()).toEqual(named)
    configz = { f1: { trackGroupKeyz: ['FEED'], trackTypeKeyz: ['FEED.BOTTLE'] } as unknown as FamilyUserConfig }
    expect(await pending()).toEqual([])
    configz = {}
    expect(await pending()).toEqual(named)
  })
})
