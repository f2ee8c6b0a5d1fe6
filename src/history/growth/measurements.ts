/** What list, chart and card say about a baby's measurements. */
import type { Track, TrackTypeKey } from '~/commons/types'
import type { Child } from '~/model/childType'
import { TrackType } from '~/track/TrackType'
import type { FieldInfo } from '~/track/types'
import type { Ui } from '~/ui/uiConfig'
import { ageDays, DAY, HOUR, toDayIndex } from '~/util/date'
import { age, percentile } from '~/util/format'

const { GROW: grow } = TrackType.byKey

export type Baby = Pick<Child, 'birthDate' | 'birthDateAdjusted' | 'genderKey'>

/** One measure of one baby. */
export interface Growth {
  child: Baby
  fieldInfo: FieldInfo
  nowDt: Date
  /** Those that hold the measure, newest first. */
  trackz: readonly Track[]
}

export const toMeasured = (trackz: readonly Track[], { fieldKey }: FieldInfo, enabledKeyz: readonly TrackTypeKey[]) =>
  trackz.filter((track) => enabledKeyz.includes(track.trackTypeKey) && track[fieldKey])

/** Nothing without a birth date, or before it. */
export function toAgeDays({ birthDate }: Baby, dt: Date): number | undefined {
  if (!birthDate) return undefined
  const days = ageDays(birthDate, dt)
  // whoever lives further west hears of the birth on the day before
  if (days === -1 && toDayIndex(birthDate) <= newestDayIndex(dt)) return 0
  return days < 0 ? undefined : days
}

/** Of the day that has begun somewhere on earth; clocks are at most 14 hours ahead of UTC. */
const newestDayIndex = (dt: Date) => Math.floor((dt.getTime() + 14 * HOUR) / DAY)

export interface SummaryLine {
  label: string
  value: string
}
export interface Summary {
  date: string | undefined
  amount: SummaryLine
  /** That of the baby's sex, or of both while it isn't known. */
  percentilez: SummaryLine[]
  age: string | undefined
}

const sexes = [
  { key: 'FEMALE', label: 'Girls Percentile' },
  { key: 'MALE', label: 'Boys Percentile' },
]

/** The percentiles of a baby born early count from the due date; its age counts from birth. */
export function toSummary(track: Track, { child, fieldInfo, nowDt }: Omit<Growth, 'trackz'>, ui: Ui): Summary {
  const { amount = '', detail } = grow.toHistoryDetail(track, fieldInfo, nowDt, ui)
  const dueDate = child.birthDateAdjusted ?? child.birthDate ?? undefined
  return {
    date: detail,
    amount: { label: fieldInfo.label, value: amount },
    percentilez: sexes
      .filter(({ key }) => (child.genderKey ?? key) === key)
      .flatMap(({ key, label }) => {
        const share = grow.toPercentile(track, fieldInfo, dueDate, key)
        return share === undefined ? [] : [{ label, value: percentile(share) }]
      }),
    age: age(child.birthDate, track.beginDt),
  }
}

/** Why there is no chart, or one without curves. */
export function toPrompt(child: Baby, nowDt: Date): { label: string; text: string } | undefined {
  const missing = [!child.genderKey && 'sex', !child.birthDate && 'birthdate'].filter(Boolean).join(' and ')
  const purpose = 'to display the matching growth charts.'
  if (missing) return { label: 'Add now', text: `Add your child’s ${missing} ${purpose}` }
  if (toAgeDays(child, nowDt) !== undefined) return undefined
  return { label: 'Change now', text: `Your child’s birthdate must be in the past ${purpose}` }
}
