import type { SubmitKind } from '~/component'
import type { ChildForm } from '~/model/childType'
import type { FamilyModel } from '~/model/familyModel/FamilyModel'
import type { ProfileParams } from '~/navigation/params'
import { type BabyForm, toBaby, toBabyForm, toShownNight } from './childForm'
import { createSharedFamily } from './newFamily'
import { type ProfileProps, ProfileSupport } from './ProfileSupport'

export interface FamilyChildProps extends ProfileProps {
  /** Where a new baby goes. Absent: into the user's usual family, or into a new one. */
  familyKey?: string
  /** After Save the app shows the new baby. */
  createFirstChild?: boolean
}

export class FamilyChildSupport extends ProfileSupport<BabyForm> {
  private readonly props: FamilyChildProps
  private created: ProfileParams | undefined

  constructor(props: FamilyChildProps) {
    super(props, toBabyForm(props.profile))
    this.props = props
  }

  protected override comparable(form: BabyForm): ChildForm {
    return toBaby(form)
  }

  override async save(form: BabyForm): Promise<void> {
    const localConfig = this.user.localConfig()
    const baby = { ...toBaby(form), nightBeginEnd: toShownNight(form, await localConfig.get()) }
    // babies are compared by age, which may just have changed
    await localConfig.setItemz({ compareBabyKey: null })
    if (this.profile) return this.profileModel().update(baby, toBaby(this.initialForm))
    this.check(baby)
    const family = await this.family()
    const { childKey, familyKey } = await family.createChild(baby, this.newKeyz.childKey)
    this.created = { childKey, familyKey }
    // or the tabs would show whom they showed last, and the next start would go back to the pregnancy's
    if (this.props.createFirstChild)
      await Promise.all([this.user.childKey().set(childKey), localConfig.setItemz({ childTypeKey: 'CHILD' })])
  }

  override complete(form: BabyForm, kind: SubmitKind): boolean {
    if (kind !== 'save' || !this.created || !this.props.createFirstChild) return super.complete(form, kind)
    this.navigation.navigate('/main/tracker', this.created)
    return true
  }

  private async family(): Promise<FamilyModel> {
    const { user } = this
    const familyKey = this.props.familyKey ?? (await user.getDefaultFamilyKey())
    return familyKey ? user.awaitFamily(familyKey) : createSharedFamily(user, this.newKeyz.familyKey)
  }
}
