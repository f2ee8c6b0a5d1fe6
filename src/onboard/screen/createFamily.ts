import type { ChildForm, GenderKey, ListedChild } from '~/model/childType'
import type { UserModel } from '~/model/userModel/UserModel'
import type { ChildData, OnboardingProvider } from '~/onboard/postAuth'
import { name as nameValidator } from '~/ui/validate'
import { now } from '~/util/clock'
import { DAY, toIsoDate } from '~/util/date'
import type { FormErrorMap } from '~/util/formError'
import { range } from '~/util/list'

/** One entry a field and baby: a baby that was taken away keeps what was entered, in case it comes back. */
export type FamilyForm = { readonly [K in `name${number}`]?: string } & {
  readonly [K in `birthDate${number}`]?: Date
} & {
  readonly [K in `genderKey${number}`]?: GenderKey | null
}

const DUE_MILLIS = 3 * DAY

/** A date this far ahead is a due date; below that it is a birth date, perhaps entered a little early. */
export const isDue = ({ birthDate }: Pick<ChildData, 'birthDate'>): boolean =>
  !!birthDate && birthDate.getTime() >= now().getTime() + DUE_MILLIS

export function validateChildz(form: FamilyForm, count: number): { childz: ChildData[]; errors: FormErrorMap } {
  const childz = range(count).map((index) => ({
    name: form[`name${index}`] || 'Your Baby',
    birthDate: form[`birthDate${index}`] ?? null,
    genderKey: form[`genderKey${index}`] ?? null,
  }))
  const errors = childz.flatMap(({ birthDate, name }, index) => [
    [`name${index}`, nameValidator.validate(name)] as const,
    [`birthDate${index}`, birthDate ? undefined : 'required'] as const,
  ])
  return { childz, errors: Object.fromEntries(errors.filter(([, code]) => code)) }
}

/** May be tried again after a failure: it goes on with the family and the babies that are there already. */
export async function createFamily(
  user: UserModel,
  childz: readonly ChildData[],
  { beginCreateFamily, finishCreateFamily }: Pick<OnboardingProvider, 'beginCreateFamily' | 'finishCreateFamily'>,
): Promise<void> {
  beginCreateFamily()
  const familyKey = await user.getDefaultFamilyKey()
  const family = familyKey ? await user.awaitFamily(familyKey) : await user.createFamily()
  const [expected] = childz.length === 1 ? childz.filter(isDue) : []
  // what it becomes is asked next: a pregnancy, a baby, or both
  if (expected) return finishCreateFamily(family.familyKey, expected)
  await family.createChildz(withoutExisting(childz, await family.familyChildz().get()))
  // the babies first: without them the next question would be one for users who have been here before
  await user.childz().awaitValue((all) => all.length > 0)
  await finishCreateFamily(family.familyKey)
}

/** Twins may share name and date, so each existing baby stands for one of them only. */
export function withoutExisting(
  childz: readonly ChildData[],
  existing: readonly Pick<ListedChild, 'name' | 'birthDate'>[],
): ChildData[] {
  const left = existing.map(identity)
  return childz.filter((child) => {
    const place = left.indexOf(identity(child))
    if (place >= 0) left.splice(place, 1)
    return place < 0
  })
}

const identity = ({ birthDate, name }: ChildForm) => `${birthDate && toIsoDate(birthDate)} ${nameValidator.norm(name)}`
