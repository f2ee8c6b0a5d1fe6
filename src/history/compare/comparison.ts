import type { ListedChild } from '~/model/childType'
import { toDayIndex } from '~/util/date'
import type { DaySpan } from '../timeline/dayz'

type ComparedBaby = Pick<ListedChild, 'key' | 'childTypeKey' | 'birthDate'>

/** Two babies' days from birth to the age that the first has today. The same column is the same day of life. */
export interface Comparison<P = ListedChild> {
  compareChild: P
  span: DaySpan
  /** Reaches into the future when the compared baby is the younger. */
  compareSpan: DaySpan
  /** The newest column that both have lived. */
  openAt: number
}

export const isBaby = ({ childTypeKey }: ComparedBaby): boolean => childTypeKey === 'CHILD'

/** Null unless they are two babies whose ages are known. Counts calendar days: a change of the clock moves no column. */
export function toComparison<P extends ComparedBaby>(
  child: P | undefined,
  compareChild: P | undefined,
  nowDt: Date,
): Comparison<P> | null {
  if (!child?.birthDate || !compareChild?.birthDate) return null
  if (child.key === compareChild.key || !isBaby(child) || !isBaby(compareChild)) return null
  const [birth, compareBirth] = [toDayIndex(child.birthDate), toDayIndex(compareChild.birthDate)]
  const age = toDayIndex(nowDt) - birth
  if (age < 0) return null
  const younger = compareBirth - birth
  return {
    compareChild,
    span: { oldest: birth, newest: birth + age },
    compareSpan: { oldest: compareBirth, newest: compareBirth + age },
    openAt: younger > 0 && younger <= age ? younger : 0,
  }
}
