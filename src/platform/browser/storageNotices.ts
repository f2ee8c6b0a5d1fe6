import { MINUTE } from '~/util/date'
import { afterFirstScreen } from './firstScreen'
import { showBanner, showPage } from './page'
import { session } from './settings'
import type { StorageNotices } from './sqlite'

const AFRESH = 'kuvi.startedAfresh'

/** What the app says when this browser's storage fails. After a fresh start, the loaded page says so. */
export function storageNotices(): StorageNotices {
  const startedAt = Number(session(AFRESH) ?? 0)
  const startedJustNow = () => Math.abs(Date.now() - startedAt) < MINUTE
  // sooner, it would be white at night
  if (startedJustNow()) afterFirstScreen().then(tellFreshStart)
  return {
    volatile() {
      showBanner({
        title: 'Entries aren’t kept on this phone',
        text: 'This window can’t store them. With a connection they are sent at once and are safe; without one, they are gone when you close it.',
      })
    },
    mayStartAfresh: () => !startedJustNow(),
    startedAfresh() {
      session(AFRESH, String(Date.now()))
      location.reload()
    },
    unusable() {
      showPage({
        title: 'Kuvi can’t open your entries',
        text: 'What was sent is safe, and the rest is still on this phone. Check your connection and try again. If that doesn’t help, restart your phone.',
        button: { label: 'Try again', onPress: () => location.reload() },
      })
    },
  }
}

/** True also when it is read later: nobody takes the banner away but the user. */
function tellFreshStart(): void {
  showBanner({
    title: 'Getting your entries again',
    text: `The copy on this phone was damaged. What was sent is safe and comes back ${navigator.onLine ? 'in a moment' : 'once you have a connection'}.`,
  })
}
