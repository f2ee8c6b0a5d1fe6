/*
 * Converts profiles between their stored record and the form, and checks the form, with a class
 * for each type. The base class deals with the name; subclasses spread the result of `super` and
 * add their own fields, so a pregnancy also carries the `disabled` flag of the parent type.
 * Reading fills gaps with null, an empty name or false, and writing turns dates into text without
 * a time. `toDbObj` checks nothing: a missing birth date is written as null, and `validate` is a
 * separate step.
 */
import type { ChildTypeKey } from '~/commons/types'
import type { RouteName, TabHost } from '~/navigation/params'
import { type Icons, layers } from '~/static'
import { beginEnd } from '~/track'
import { getImageProps } from '~/track/getImageProps'
import type { ImageLayer, ImagePropsOptions } from '~/track/types'
import type { Ui } from '~/ui/uiConfig'
import { name as nameValidator } from '~/ui/validate'
import { now } from '~/util/clock'
import { addDays, differenceInDays, fromIsoDate, toIsoDate } from '~/util/date'
import { EnumItem } from '~/util/enum'
import type { ErrorFieldz, FormErrorMap } from '~/util/formError'
import { Gender } from './Gender'
import type { ChildDbObj, ChildForm } from './types'

/**
 * Limits both the days from birth to the adjusted birth date and the days until a due date;
 * exactly 280 still passes.
 */
const PREGNANCY_DAYS = 280

type ProfileSettingsRoute = Extract<
  RouteName,
  '/account/family/child' | '/account/family/userSelf' | '/account/family/pregnancy'
>

/** How the profiles of one type are stored, checked, drawn and opened. */
export abstract class ChildTypeItem extends EnumItem {
  /**
   * `declare` only narrows the type; a real field here could reset the key that the base
   * constructor has set.
   */
  declare readonly key: ChildTypeKey
  /** Route of the profile's settings. */
  abstract readonly navTarget: ProfileSettingsRoute
  readonly hasNightBeginEnd: boolean = false
  /**
   * For an error code, the fields that it depends on, so that a change to any of them answers for
   * the error.
   */
  readonly errorFieldz: ErrorFieldz = {}
  protected abstract readonly icons: Icons

  fromDbObj({ name }: ChildDbObj): ChildForm & { name: string } {
    return { name: typeof name === 'string' ? name : '' }
  }

  /** Null removes the stored field; a field of another type is left alone. */
  toDbObj({ name }: ChildForm): ChildDbObj {
    return { name: nameValidator.norm(name) }
  }

  /** Field → error code; empty when the profile can be saved. */
  validate({ name }: ChildForm): FormErrorMap {
    const code = nameValidator.validate(name)
    return code ? { name: code } : {}
  }

  getImageProps(ui: Ui, options?: ImagePropsOptions): ImageLayer[] {
    return getImageProps(this.icons, ui, options)
  }

  /** Where the app shows what was recorded for the profile. */
  activityNavTarget(_child?: ChildForm): { routeName: '/'; screen: TabHost } {
    return { routeName: '/', screen: '/main/tracker' }
  }
}

export class ChildChildTypeItem extends ChildTypeItem {
  override readonly navTarget = '/account/family/child'
  override readonly hasNightBeginEnd = true
  /**
   * The error is reported on `birthDateAdjusted`, yet moving `birthDate` can cause it too, so both
   * are listed.
   */
  override readonly errorFieldz = { outOfRange: ['birthDate', 'birthDateAdjusted'] }
  protected override readonly icons = layers('icon_child')

  override fromDbObj(stored: ChildDbObj) {
    return {
      ...super.fromDbObj(stored),
      birthDate: fromIsoDate(stored.birthDate) ?? null,
      birthDateAdjusted: fromIsoDate(stored.birthDateAdjusted) ?? null,
      genderKey: toGenderKey(stored.gender),
      nightBeginEnd: beginEnd.fromDbObj(stored.nightBeginEnd) ?? null,
    }
  }

  override toDbObj(child: ChildForm): ChildDbObj {
    return {
      ...super.toDbObj(child),
      ...genderField(child),
      birthDate: toStoredDate(child.birthDate),
      birthDateAdjusted: toStoredDate(child.birthDateAdjusted),
      nightBeginEnd: beginEnd.toDbObj(child.nightBeginEnd),
    }
  }

  override validate(child: ChildForm): FormErrorMap {
    const { birthDate, birthDateAdjusted } = child
    const errors = super.validate(child)
    // From 2025-01-01, an adjusted date of 2025-10-08 is 280 days later and passes; 2025-10-09 is
    // refused. Without a birth date there is nothing to compare with, so only that is reported.
    if (!birthDate) errors.birthDate = 'required'
    else if (birthDateAdjusted && differenceInDays(birthDateAdjusted, birthDate) > PREGNANCY_DAYS)
      errors.birthDateAdjusted = 'outOfRange'
    return errors
  }
}

export class ParentChildTypeItem extends ChildTypeItem {
  /**
   * The wide type lets the pregnancy subclass put another route here; an inferred literal type
   * would refuse it.
   */
  override readonly navTarget: ProfileSettingsRoute = '/account/family/userSelf'
  protected override readonly icons = layers('icon_parent')

  override fromDbObj(stored: ChildDbObj) {
    return { ...super.fromDbObj(stored), disabled: Boolean(stored.disabled) }
  }

  override toDbObj(child: ChildForm): ChildDbObj {
    // False is written as null, and a missing field reads as false again.
    return { ...super.toDbObj(child), disabled: child.disabled ? true : null }
  }
}

export class PregnancyChildTypeItem extends ParentChildTypeItem {
  override readonly navTarget = '/account/family/pregnancy'

  override fromDbObj(stored: ChildDbObj) {
    return {
      ...super.fromDbObj(stored),
      dueDate: fromIsoDate(stored.dueDate) ?? null,
      genderKey: toGenderKey(stored.gender),
    }
  }

  override toDbObj(child: ChildForm): ChildDbObj {
    return { ...super.toDbObj(child), ...genderField(child), dueDate: toStoredDate(child.dueDate) }
  }

  override validate(child: ChildForm): FormErrorMap {
    const { dueDate } = child
    const errors = super.validate(child)
    // A due date at midnight lies before a `now()` later that day, so at 15:00 on 2025-06-01 that
    // same day is already past. The last day accepted then is 2026-03-08.
    if (!dueDate) errors.dueDate = 'required'
    else if (dueDate < now()) errors.dueDate = 'past'
    else if (dueDate > addDays(now(), PREGNANCY_DAYS)) errors.dueDate = 'outOfRange'
    return errors
  }

  override activityNavTarget() {
    return { routeName: '/', screen: '/pregnancy' } as const
  }
}

const toStoredDate = (dt: Date | null | undefined): string | null => (dt ? toIsoDate(dt) : null)
/**
 * Compares with the known keys, so 'toString' or a number reads as null.
 */
const toGenderKey = (stored: unknown) => Gender.all.find(({ key }) => key === stored)?.key ?? null
/**
 * Undefined writes no field at all, whereas null is written and removes the stored gender.
 */
const genderField = ({ genderKey }: ChildForm) => (genderKey === undefined ? {} : { gender: genderKey })
