import type { ChildTypeKey } from '~/commons/types'
import type { BeginEnd, TimePartial } from '~/util/date'
import type { GenderKey } from './Gender'

/** A baby's night; an end that can't be read is absent. */
export type NightBeginEnd = BeginEnd<TimePartial | null | undefined>

/** What a form holds of a profile. Which fields count depends on its type. */
export interface ChildForm {
  childTypeKey?: ChildTypeKey
  name?: string | null
  /** A baby's. */
  birthDate?: Date | null
  /** A baby's adjusted age counts from here. */
  birthDateAdjusted?: Date | null
  nightBeginEnd?: NightBeginEnd | null
  /** A baby's or a pregnancy's. */
  genderKey?: GenderKey | null
  /** A pregnancy's. */
  dueDate?: Date | null
  /** The user's own profile or a pregnancy, switched off. */
  disabled?: boolean
}

/** A profile of a family: a baby, the user, or a pregnancy. */
export interface Child extends ChildForm {
  key: string
  childTypeKey: ChildTypeKey
  name: string
}

/** A profile as the lists give it. */
export interface ListedChild extends Child {
  familyKey: string
  /** Names all profiles of the family, disabled ones too. */
  familyName: string
  /** Its place among all profiles of the family. */
  index: number
}

/** A profile as it is stored and sent, perhaps by an old app. */
export interface ChildDbObj {
  type?: string
  [field: string]: unknown
}
