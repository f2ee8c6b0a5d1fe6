import { useAvatarAppGroupSync } from './useAvatarAppGroupSync'
import { WatchMetric } from './watch/WatchMetric'
import { WatchSync } from './watch/WatchSync'

/** Keeps the watch and the widgets' avatars in step with the app, and draws nothing. Needs to know whether somebody is signed in. */
export function Companions() {
  useAvatarAppGroupSync()
  return (
    <>
      <WatchSync />
      <WatchMetric />
    </>
  )
}
