import { breastfeedSession, pumpSession, sleepSession } from '~/native/runningSessions'
import type { PartialSave } from './EditorSupport'
import { type EditorForm, toTrackForm } from './types'

interface Kind {
  session: typeof sleepSession
  isRunning(form: EditorForm): boolean
  /** Pumping belongs to the family. */
  isFamily?: boolean
}

const kinds = {
  breastfeed: {
    session: breastfeedSession,
    isRunning: (form) => Boolean(form.breastLeftBeginDt ?? form.breastRightBeginDt),
  },
  pump: { session: pumpSession, isRunning: (form) => Boolean(form.breastLeftBeginDt), isFamily: true },
  sleep: { session: sleepSession, isRunning: (form) => Boolean(form.beginDt && !form.endDt) },
} satisfies Record<string, Kind>

/** After a timer was stored: shows it on the home screen while it runs, and takes it away when it has stopped. */
export async function keepRunningSession(
  kind: keyof typeof kinds,
  { form, ...keyz }: PartialSave<EditorForm>,
): Promise<void> {
  const { isFamily, isRunning, session }: Kind = kinds[kind]
  if (isRunning(form)) await session.syncSessionToAppGroups({ ...keyz, form: toTrackForm(form) })
  else if (form.beginDt) await session.clearSessionFromAppGroups(isFamily ? keyz.familyKey : keyz.childKey)
}
