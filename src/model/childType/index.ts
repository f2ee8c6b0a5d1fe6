/** The three kinds of profile, and the one place where stored profiles are read and written. */
import type { ChildTypeKey } from '~/commons/types'
import type { EnumOf } from '~/util/enum'
import { errorsOfChange, type FormErrorMap } from '~/util/formError'
import { dict, isEqual } from '~/util/value'
import { ChildChildTypeItem, type ChildTypeItem, ParentChildTypeItem, PregnancyChildTypeItem } from './ChildTypeItem'
import type { Child, ChildDbObj, ChildForm } from './types'

export type { ChildTypeItem } from './ChildTypeItem'
export { type GenderKey, genderChoices } from './Gender'
export type * from './types'

const CHILD = new ChildChildTypeItem('CHILD')
const all: readonly ChildTypeItem[] = [
  CHILD,
  new ParentChildTypeItem('PARENT'),
  new PregnancyChildTypeItem('PREGNANCY'),
]
const byKey = dict<ChildTypeItem | undefined>(all.map((item) => [item.key, item]))

export const ChildType: EnumOf<ChildTypeItem> & {
  of(child: { childTypeKey?: string } | null | undefined): ChildTypeItem
} = {
  all,
  allKeyz: all.map(({ key }) => key),
  byKey,
  /** A baby's for a profile without a known type. */
  of: (child) => byKey[child?.childTypeKey ?? ''] ?? CHILD,
}

/** Null for a profile of a type that this app doesn't know: lists skip it and show the others. */
export function childFromDbObj(stored: ChildDbObj, key: string): Child | null {
  const type = byKey[stored.type ?? CHILD.key]
  return type ? { ...type.fromDbObj(stored), key, childTypeKey: type.key as ChildTypeKey } : null
}

export function childToDbObj(child: ChildForm): ChildDbObj {
  const type = ChildType.of(child)
  return { ...type.toDbObj(child), type: type.key }
}

/** With `before`, the stored profile that was changed, only what the change answers for. */
export function validateChild(child: ChildForm, before?: ChildForm): FormErrorMap {
  const type = ChildType.of(child)
  const errors = type.validate(child)
  if (!before) return errors
  const isChanged = (field: string) => !isEqual(child[field as keyof ChildForm], before[field as keyof ChildForm])
  return errorsOfChange(errors, type.validate(before), isChanged, type.errorFieldz)
}
