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
    const code = nameValidator.validate(form.name)
    if (code) throw this.error({ name: code })
    const { user } = this
    const name = nameValidator.norm(form.name)
    const parent: ChildForm = { childTypeKey: 'PARENT', disabled: !form.trackParent, name }
    // read anew: another device may have made the profile while this form was open
    const [childz, familySelfKey] = await Promise.all([
      user.childzIncludeDisabled().get(),
      user.familySelfKey().get(),
      user.userSelf().update({ name }),
    ])
    const own = findOwnProfile(childz, familySelfKey)
    if (own) return (await user.awaitFamily(own.familyKey)).child(own.key).update(parent)
    if (!form.trackParent) return
    const family = await new UserSelfHelper(user).getOrCreateFamilySelf()
    await setDefaultConfig(family)
    await family.createChild(parent, this.newKeyz.childKey)
    tagEvent('trackParent_userSelf')
  }
}
