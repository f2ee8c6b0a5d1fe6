import { unsavedForms } from '~/component/form/unsavedForms'
import { type AppState, off, on } from '~/model/util/appState'
import { isPersistableState } from '~/navigation/persistNavState'
import { platform } from '~/platform'
import { mainState } from '~/router/container'
import { timeZone } from '~/util/clock'
import { SECOND } from '~/util/date'

/** While something keeps it from starting anew. */
const LOOK_AGAIN_MS = 2 * SECOND

/**
 * Dates that were read in one time zone are a day off in another, on every screen and in what is saved there. So an app that comes
 * into sight elsewhere than where it started starts anew. Returns the function that ends this.
 */
export function followTimeZone(): () => void {
  let startZone: string | undefined
  // a slow phone takes a tenth of a second to name its zone for the first time
  void platform.host.afterFirstScreen().then(() => {
    startZone = timeZone()
  })
  let timer: ReturnType<typeof setTimeout> | undefined
  const look = async (isBack: boolean) => {
    clearTimeout(timer)
    // where nothing is kept, it would come up signed out
    if (!startZone || timeZone() === startZone || !platform.sqlite.persistent) return
    const main = mainState()
    // the form of an entry comes back by itself; any other input would be gone
    if (main && (!unsavedForms.size || (isBack && isPersistableState(main)))) await platform.host.restart()
    timer = setTimeout(look, LOOK_AGAIN_MS, false)
  }
  const onChange = (state: AppState) => (state === 'foreground' ? void look(true) : clearTimeout(timer))
  on('change', onChange)
  return () => {
    clearTimeout(timer)
    off('change', onChange)
  }
}
