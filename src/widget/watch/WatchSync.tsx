import { useEffect, useMemo, useState } from 'react'
import { useChildKey, useChildz, useChildzLastTrackz, useFamilyUserConfigz, useRootModel } from '~/component/model'
import { useWatchApplicationContext, useWatchState } from '~/component/watch'
import { switchChild } from '~/kit/profile'
import type { UserModel } from '~/model/userModel/UserModel'
import { platform } from '~/platform'
import { navigationRef } from '~/router/container'
import { useAuth } from '~/session/auth'
import { isObject } from '~/util/value'
import { type Received, toReceived } from './received'
import { type TrackOf, WatchReader } from './WatchReader'
import { WatchWriter } from './WatchWriter'

/** Both directions of the exchange with the watch, while there is one with the app on it. */
export function WatchSync() {
  const state = useWatchState()
  return state?.activationState === 'activated' && state.paired && state.watchAppInstalled ? <Exchange /> : null
}

function Exchange() {
  const user = useRootModel()?.user()
  const context = useWatchApplicationContext()
  const received = useMemo(() => toReceived(context), [context])
  useReader(user, received)
  useWriter(user, received.deviceKey)
  useProfileChoice()
  return null
}

function useReader(user: UserModel | undefined, received: Received): void {
  const { childz } = useChildz()
  const { childzLastTrackz } = useChildzLastTrackz()
  const reader = useMemo(() => user && new WatchReader(trackOf(user)), [user])
  useEffect(() => {
    if (childz && childzLastTrackz) void reader?.save(received, childz, childzLastTrackz.versionInfo)
  }, [reader, received, childz, childzLastTrackz])
}

const trackOf =
  (user: UserModel): TrackOf =>
  async ({ key, familyKey }, trackKey) => {
    const family = user.family(familyKey)
    if (!family) throw new Error(`no family '${familyKey}'`)
    // one that was only just joined has no open store yet
    await family.finish()
    return family.child(key).track(trackKey)
  }

function useWriter(user: UserModel | undefined, deviceKey: string | null): void {
  // not by the missing model: it is also missing while a signed-in user's data open, and the watch would go blank at each start
  const isSignedOut = useAuth().userKey === null
  const userKey = user?.userKey
  const { childKey } = useChildKey()
  const { childz } = useChildz()
  const { childzLastTrackz: lastTrackz } = useChildzLastTrackz()
  const { familyUserConfigz } = useFamilyUserConfigz()
  const [writer] = useState(() => new WatchWriter())
  useEffect(() => {
    if (isSignedOut) void writer.sendSignedOut()
  }, [writer, isSignedOut])
  useEffect(() => {
    if (!isSignedOut && userKey && childKey && childz && lastTrackz && familyUserConfigz)
      void writer.sendSignedIn({ userKey, childKey, childz, lastTrackz, familyUserConfigz }, deviceKey)
  }, [writer, isSignedOut, userKey, childKey, childz, lastTrackz, familyUserConfigz, deviceKey])
}

/** The profile that is picked on the watch is the one that the phone shows. */
function useProfileChoice(): void {
  const rootModel = useRootModel()
  const { childz } = useChildz()
  useEffect(() => {
    const { watch } = platform
    return watch?.on('message', ({ message }) => {
      const to = isObject(message) ? message.childKey : undefined
      if (typeof to !== 'string' || to === watch.applicationContext?.childKey) return
      const from = rootModel?.user().childKeyByScreenManager().getChildKeyModel().getInMemoryChildKey()
      switchChild({ childz, from, navigation: navigationRef, rootModel, source: 'watch', to })
    })
  }, [rootModel, childz])
}
