/** For tests: records in a database of their own, read as the screens read them. */
import { nightBeginEnd as usualNight } from '~/client/constants'
import type { TrackForm } from '~/commons/types'
import type { NightBeginEnd } from '~/model/childType'
import { openStore } from '~/model/familyModel/read/testStore'
import { TrackTrendModel } from '~/model/trend/bucket'
import { TrendTimePeriod } from '~/model/trend/timePeriod'
import { uiConfig } from '~/ui/uiConfig'
import { assert } from '~/util/assert'
import { beginOfDay } from '~/util/date'
import type { TrendGraph } from '../sum/types'
import { TrendType } from '../type/TrendType'

/** "03-31 08:00", in the local time of 2025. */
export const at = (time: string): Date => new Date(`2025-${time.replace(' ', 'T')}`)

/**
 * The time has the form that at() takes, and it is where the record begins.
 */
export type Entry = readonly [time: string, track: TrackForm]

/**
 * Without an end, endDt stays undefined and the sleep is still going on, like the one of 11:30 in
 * the test.
 */
export const sleep = (begin: string, end?: string): Entry => [
  begin,
  { trackTypeKey: 'SLEEP', endDt: end ? at(end) : undefined },
]
/**
 * A mixed diaper has no flag of its own: it is pee and poop together.
 */
export const diaper = (time: string, kind: 'wet' | 'dirty' | 'mixed' | 'dry' = 'wet'): Entry => [
  time,
  {
    trackTypeKey: 'DIAPER',
    diaperTypePee: kind === 'wet' || kind === 'mixed',
    diaperTypePoop: kind === 'dirty' || kind === 'mixed',
    diaperTypeDry: kind === 'dry',
  },
]

/** Gives the graph of any trend and period at that time. */
export async function trendOf(now: string, entryz: readonly Entry[], nightBeginEnd: NightBeginEnd = usualNight) {
  const { store, save } = await openStore()
  // The index makes the key, so two entries of the same time stay two records.
  for (const [index, [time, track]] of entryz.entries()) await save(`k${index}`, at(time).toISOString(), track)
  const nowDt = at(now)
  // Read once, after everything is saved. The function returned below needs no await and can be
  // asked for many trends and periods.
  const dayz = await new TrackTrendModel(store, beginOfDay(nowDt), 'mia', 'F', 'anna').get()
  return (key: string, period: 'D01' | 'D07' | 'D14'): TrendGraph => {
    // Either lookup can come back undefined, so a misspelt key stops here with the trend's name,
    // not later inside toGraph.
    const [type, selection] = [TrendType.byKey[key], TrendTimePeriod.byKey[period]?.selectTrackz(dayz)]
    assert(type && selection, `no trend ${key}`)
    return type.toGraph(selection, nowDt, uiConfig.std, { nightBeginEnd })
  }
}

/** With plain spaces. */
export const plain = (text: string | undefined): string | undefined => text?.replace(/\s/g, ' ')
