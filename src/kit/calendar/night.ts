import type { NightBeginEnd } from '~/model/childType'
import { DAY, duration, getDt0, setTimePartial } from '~/util/date'

export interface NightInfo {
  /** The night runs over midnight: a column begins and ends in it. */
  isNightFirst: boolean
  /** The stretch between the two times, as shares of the day; null when they are the same. */
  info: { begin: number; end: number } | null
}

export function toNightInfo(night: NightBeginEnd): NightInfo {
  const dt0 = getDt0()
  const begin = duration(dt0, setTimePartial(dt0, night.begin)) / DAY
  const end = duration(dt0, setTimePartial(dt0, night.end)) / DAY
  return {
    isNightFirst: begin > end,
    info: begin === end ? null : { begin: Math.min(begin, end), end: Math.max(begin, end) },
  }
}

export const percent = (share: number) => `${share * 100}%` as const
