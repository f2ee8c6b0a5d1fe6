import type { ChildForm, ListedChild } from '~/model/childType'
import type { FamilyModel } from '~/model/familyModel/FamilyModel'
import { TrackTypeConfig } from '~/model/userConfigTrack'
import { findOwnProfile } from '~/model/userModel/ownProfile'
import type { UserModel } from '~/model/userModel/UserModel'
import { toIsoDate } from '~/util/date'
import type { ChildData } from './postAuth'

/** The user's own profiles, postpartum and pregnancy. They live in a family of the user's own, which other caregivers don't see. */
export class UserSelfHelper {
  private readonly user: UserModel

  constructor(user: UserModel) {
    this.user = user
  }

  async getOrCreateFamilySelf(): Promise<FamilyModel> {
    const familyKey = await this.user.familySelfKey().get()
    if (familyKey) return this.user.awaitFamily(familyKey)
    const family = await this.user.createFamilySelf()
    await family.familyUserConfig().update({ trackTypeConfig: TrackTypeConfig.withDefault([]) })
    return family
  }

  async setPostPartumTracking(on: boolean): Promise<void> {
    const { user } = this
    const [family, childz, userSelf] = await Promise.all([
      this.getOrCreateFamilySelf(),
      user.childzIncludeDisabled().get(),
      user.userSelf().get(),
    ])
    const own = findOwnProfile(childz, family.familyKey)
    if (own) return family.child(own.key).update({ ...own, disabled: !on })
    if (!on) return
    await family.createChild({ childTypeKey: 'PARENT', name: userSelf.name, disabled: false })
    await user.localConfig().setItemz({ showParentTrackingHint: true })
  }

  async setPregnancyTracking(
    on: boolean,
    { key, name, genderKey, birthDate }: ChildData & { key?: string },
  ): Promise<void> {
    const [family, childz] = await Promise.all([this.getOrCreateFamilySelf(), this.user.childzIncludeDisabled().get()])
    const wanted: ChildForm = { childTypeKey: 'PREGNANCY', name, genderKey, dueDate: birthDate }
    // an attempt that failed half way has left its pregnancy behind: a second one would show beside it for good
    const pregnancy = childz.find((child) =>
      key
        ? isPregnancy(child, key)
        : isPregnancy(child) && child.familyKey === family.familyKey && isSamePregnancy(child, wanted),
    )
    if (pregnancy) await family.child(pregnancy.key).update({ ...pregnancy, disabled: !on })
    else if (on) await family.createChild({ ...wanted, disabled: false })
  }
}

const isPregnancy = (child: ListedChild, key = child.key) => child.childTypeKey === 'PREGNANCY' && child.key === key

const isSamePregnancy = (a: ChildForm, b: ChildForm) =>
  a.name === b.name && !!a.dueDate && !!b.dueDate && toIsoDate(a.dueDate) === toIsoDate(b.dueDate)
