import type { Page } from 'playwright-core'

/**
 * The browser's notifications. "once": it has rung, but wouldn't in the place of an earlier one. Read in turn with the app, since Chromium
 * forgets one that is asked for while it is being shown.
 */
export const notificationsOf = (
  page: Page,
  { close = false } = {},
): Promise<{ body: string; rang: boolean | 'once' }[]> =>
  page.evaluate(async (close) => {
    const registration = await navigator.serviceWorker.ready
    return navigator.locks.request('kuvi-notifications', async () => {
      const all: (Notification & { renotify?: boolean })[] = await registration.getNotifications()
      if (close) for (const notification of all) notification.close()
      return all.map(({ body, renotify, silent }) => ({ body, rang: !silent && (renotify || 'once') }))
    })
  }, close)
