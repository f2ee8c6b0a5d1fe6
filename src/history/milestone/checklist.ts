import type { Track } from '~/commons/types'
import { ageMonths } from '~/util/date'
import type { Maybe } from '~/util/maybe'
import { type MilestoneCategory, milestoneCategoryz } from './milestoneCategoryz'

/** The last category that the child has reached; none before the first, or without a birth date. */
export function toCurrentCategory(birthDate: Maybe<Date>, nowDt: Date): MilestoneCategory | undefined {
  const months = birthDate ? ageMonths(birthDate, nowDt) : 0
  return milestoneCategoryz.findLast(({ ageMonth }) => ageMonth <= months)
}

/** From the records, newest first. Of two for one milestone the older counts: that is when it was reached. */
export const toTrackzByMilestone = <T extends Pick<Track, 'milestoneName'>>(trackz: readonly T[]) =>
  new Map(trackz.map((track) => [track.milestoneName, track]))
