import { breastfeedSession, pumpSession, sleepSession } from '~/native/runningSessions'
import type { PartialSave } from './EditorSupport'
import { type EditorForm, toTrackForm } from './types'

const sessions = { breastfeed: breastfeedSession, pump: pumpSession, sleep: sleepSession }

/** After a timer was stored: shows it on the home screen while it runs, and takes it away when it has stopped. */
export const keepRunningSession = (
  kind: keyof typeof sessions,
  { form, ...keyz }: PartialSave<EditorForm>,
): Promise<void> => sessions[kind].keep({ ...keyz, form: toTrackForm(form) })
