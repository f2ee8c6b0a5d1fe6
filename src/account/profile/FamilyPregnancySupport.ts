/*
 * Turns the pregnancy form into a child profile of the kind 'PREGNANCY' and updates or creates it.
 * The form's `trackPregnancy` is the reverse of the stored `disabled`: the constructor flips it on
 * the way in, `toPregnancy` on the way out.
 */
import type { ChildForm } from '~/model/childType'
import { UserSelfHelper } from '~/onboard/postAuth'
import { PregnancyActionRegistry } from './actionRegistry'
import { type ProfileProps, ProfileSupport } from './ProfileSupport'

export interface PregnancyForm extends Pick<ChildForm, 'dueDate' | 'genderKey' | 'name'> {
  trackPregnancy: boolean
}

export class FamilyPregnancySupport extends ProfileSupport<PregnancyForm> {
  protected override readonly deleteEvent = PregnancyActionRegistry.event
  protected override readonly discardClick = 'cancel_editor_discard'

  constructor(props: ProfileProps) {
    const { disabled, dueDate, genderKey, name } = props.profile ?? {}
    super(props, { dueDate, genderKey, name, trackPregnancy: !disabled })
  }

  override async save(form: PregnancyForm): Promise<unknown> {
    // The default name is filled in before the check, which is what lets the field be optional.
    const pregnancy = toPregnancy({ ...form, name: form.name || 'Your baby' })
    if (this.profile) return this.profileModel().update(pregnancy, toPregnancy(this.initialForm))
    this.check(pregnancy)
    // Reached only by a new pregnancy that passed the check, so a refused form makes no family.
    const family = await new UserSelfHelper(this.user).getOrCreateFamilySelf()
    return family.createChild(pregnancy, this.newKeyz.childKey)
  }
}

const toPregnancy = ({ dueDate, genderKey, name, trackPregnancy }: PregnancyForm): ChildForm => ({
  childTypeKey: 'PREGNANCY',
  disabled: !trackPregnancy,
  dueDate,
  // an absent one would leave what is stored
  genderKey: genderKey ?? null,
  name,
})
