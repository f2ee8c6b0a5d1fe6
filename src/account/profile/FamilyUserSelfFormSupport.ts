/*
 * Saves the user's name and whether they track their own health, which is kept as a 'PARENT'
 * profile in their own family. Save checks the name, renames the user if needed, then updates the
 * profile it finds or creates one.
 */
import { tagEvent } from '~/client/tag'
import type { ChildForm } from '~/model/childType'
import { findOwnProfile } from '~/model/userModel/ownProfile'
import { UserSelfHelper } from '~/onboard/postAuth'
import { name as nameValidator } from '~/ui/validate'
import { setDefaultConfig } from './newFamily'
import { type ProfileProps, ProfileSupport } from './ProfileSupport'

export interface UserSelfForm {
  name: string
  trackParent: boolean
}

export class FamilyUserSelfFormSupport extends ProfileSupport<UserSelfForm> {
  constructor(props: ProfileProps & { name: string | undefined }) {
    super(props, { name: props.name ?? '', trackParent: !!props.profile && !props.profile.disabled })
  }

  override async save(form: UserSelfForm): Promise<void> {
    const { initialForm, profile, user } = this
    const isRenamed = form.name !== initialForm.name
    // An unchanged name is not checked when a profile exists, so the switch can be saved whatever
    // the old name is. Without a profile it is checked, as one may be created under it.
    const code = isRenamed || !profile ? nameValidator.validate(form.name) : undefined
    if (code) throw this.error({ name: code })
    const parent = toParent(form)
    // read anew: another device may have made the profile while this form was open
    const [childz, familySelfKey] = await Promise.all([
      user.childzIncludeDisabled().get(),
      user.familySelfKey().get(),
      isRenamed && user.userSelf().update({ name: nameValidator.norm(form.name) }),
    ])
    const own = findOwnProfile(childz, familySelfKey)
    // Turning tracking off only marks the profile as disabled; it is not deleted and can be
    // enabled again.
    if (own) return (await user.awaitFamily(own.familyKey)).child(own.key).update(parent, toParent(initialForm))
    if (!form.trackParent) return
    const family = await new UserSelfHelper(user).getOrCreateFamilySelf()
    await setDefaultConfig(family)
    await family.createChild(parent, this.newKeyz.childKey)
    tagEvent('trackParent_userSelf')
  }
}

const toParent = ({ name, trackParent }: UserSelfForm): ChildForm => ({
  childTypeKey: 'PARENT',
  disabled: !trackParent,
  name,
})
