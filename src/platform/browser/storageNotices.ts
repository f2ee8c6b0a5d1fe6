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
        title: 'Nothing is kept on this device',
        text: 'This window can’t store records. They last until you close it, and with your family’s server once they are sent.',
      })
    },
    mayStartAfresh: () => !startedJustNow(),
    startedAfresh() {
      session(AFRESH, String(Date.now()))
      location.reload()
    },
    unusable() {
      showPage({
        title: 'Kuvi can’t open your records',
        text: 'Check your connection and try again. If that doesn’t help, restart your phone.',
        button: { label: 'Try again', onPress: () => location.reload() },
      })
    },
  }
}

/** True also when it is read later: nobody takes the banner away but the user. */
function tellFreshStart(): void {
  showBanner({
    title: 'This phone’s copy was damaged',
    text: navigator.onLine ? 'Your records are fetched again.' : 'Your records come back with the network.',
  })
}
