import { platform } from '~/platform'

/** Whose data lie on this device, also when nobody is signed in. */
export interface DataOwner {
  readonly userKey: string
  /** They are being deleted, or an app that ended in between has left some of them: everything, or what the server has. */
  readonly clearing?: 'all' | 'sent'
}

const entry = () => platform.prefs.entry('dataOwner')

export async function readDataOwner(): Promise<DataOwner | null> {
  return JSON.parse((await entry().get()) ?? 'null') as DataOwner | null
}

/** Settles once it would outlive the app: with a wrong owner, the next start would delete, or hand on, what isn't theirs. */
export async function setDataOwner(owner: DataOwner | null): Promise<void> {
  const text = owner && JSON.stringify(owner)
  // on a full device, nothing new can be stored, and its user's data must open all the same
  if (text === (await entry().get())) return
  await (text === null ? entry().clear() : entry().set(text))
}
