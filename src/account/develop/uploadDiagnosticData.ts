import { newAppCallable, toFormError } from '~/client/cloudfn'
import { type DiagnosticItem, itemz } from '~/client/diagnosticLog'
import { MAX_REPORT_LENGTH } from '~/commons/report'
import { deviceModel, os, versionCode, versionName } from '~/native/device'
import type { ServiceError } from '~/platform'
import { strings } from '~/ui/strings'
import { timeZone } from '~/util/clock'
import { toError } from '~/util/toError'
import { toLogText } from './logText'

/** One huge value must not push all other lines out of the report. */
const MAX_LINE_LENGTH = 2000

/** Sends this device's log to the back end, where whoever runs it can read it. Done only once it is kept there. */
export async function uploadDiagnosticData(): Promise<void> {
  const device = `${versionName} (${versionCode}), ${os}, ${deviceModel}, ${timeZone()}`
  // not through `call`, which would write the whole log into the log
  await newAppCallable()({ action: '/user/report', lines: toReportLines(device, itemz) })
}

/** The first line, then the newest entries that the back end takes, oldest first. */
export function toReportLines(first: string, itemz: readonly DiagnosticItem[]): string[] {
  const lines: string[] = []
  let room = MAX_REPORT_LENGTH - JSON.stringify([first]).length
  for (const { body, dt } of itemz.toReversed()) {
    const line = `${dt.toISOString()} ${toLogText(body)}`.slice(0, MAX_LINE_LENGTH)
    room -= JSON.stringify(line).length + 1
    if (room < 0) break
    lines.push(line)
  }
  return [first, ...lines.reverse()]
}

/** Why a report wasn't sent. "unavailable" would tell nobody to look for a network. */
export function reasonOf(error: unknown): string {
  if (toFormError(error)) return strings.error.form.disconnectedNetwork
  const { code, message }: ServiceError = toError(error)
  return code ?? message
}
