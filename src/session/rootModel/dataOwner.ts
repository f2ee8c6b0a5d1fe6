import { platform } from '~/platform'

/** Whose data lie on this device, also when nobody is signed in. */
export interface DataOwner {
  readonly userKey: string
  /** With which they signed in. */
  readonly email?: string
  /**
   * Their deletion has begun. An app that finds this at its start was ended before it was through, and finishes it. "all" is
   * everything, "sent" only what the server has already.
   */
  readonly clearing?: 'all' | 'sent'
}

const entry = () => platform.prefs.entry('dataOwner')

export async function readDataOwner(): Promise<DataOwner | null> {
  return JSON.parse((await entry().get()) ?? 'null') as DataOwner | null
}

/** Settles once it is on the disk: with a wrong owner, the next start would delete another user's data, or show them to this one. */
export async function setDataOwner(owner: DataOwner | null): Promise<void> {
  const text = owner && JSON.stringify(owner)
  const stored = await readDataOwner()
  // nothing is written where nothing changes: on a full device the write would fail, and the user's data must still open
  if (text === (stored && JSON.stringify(stored))) return
  await (text === null ? entry().clear() : entry().set(text)).catch((error) => {
    // an earlier version of the app noted them without their address, which is no reason to keep them out
    if (!owner || owner.userKey !== stored?.userKey || owner.clearing || stored.clearing) throw error
  })
}
