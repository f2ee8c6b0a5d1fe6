import { FormSupport, type SubmitKind } from '~/component'
import type { FamilyInvitezModel } from '~/model/familyModel/familyInvitez'
import type { RootModel } from '~/model/rootModel/RootModel'
import { assert } from '~/util/assert'

export type InviteForm = { readonly email: string | null; readonly name: string | null; readonly dt: Date | null }

interface Props {
  familyKey?: string | null
  /** Of an invitation that waits for its answer; such a one can only be taken back. */
  familyInviteKey?: string
  rootModel: RootModel | null
  /** What comes next, where going back isn't it. */
  onComplete?: () => unknown
}

export class FamilyInviteSupport extends FormSupport<InviteForm, { isCreate: boolean }> {
  override readonly extraData: { isCreate: boolean }
  private readonly familyInviteKey: string | undefined
  private readonly invitez: FamilyInvitezModel
  private readonly onComplete: Props['onComplete']

  constructor({ familyInviteKey, familyKey, onComplete, rootModel }: Props) {
    super()
    const family = familyKey ? rootModel?.user().family(familyKey) : undefined
    assert(family, `unknown family '${familyKey}'`)
    this.extraData = { isCreate: !familyInviteKey }
    this.familyInviteKey = familyInviteKey
    this.invitez = family.familyInvitez()
    this.onComplete = onComplete
  }

  override createEmptyForm(): InviteForm {
    return { dt: null, email: null, name: null }
  }

  override async loadForm(): Promise<InviteForm | undefined> {
    const { familyInviteKey } = this
    if (!familyInviteKey) return undefined
    const invite = (await this.invitez.get()).find(({ key }) => key === familyInviteKey)
    return invite && { dt: null, email: invite.email ?? null, name: invite.name ?? null }
  }

  override canSave({ email, name }: InviteForm): boolean {
    return this.extraData.isCreate && !!email && !!name
  }

  override async save(form: InviteForm): Promise<void> {
    if (!this.extraData.isCreate) throw this.error({ form: 'uneditable' })
    await this.invitez.create(form)
  }

  override async delete(): Promise<void> {
    if (this.familyInviteKey) await this.invitez.delete(this.familyInviteKey)
  }

  override complete(_form: InviteForm, kind: SubmitKind): boolean {
    if (kind !== 'save' || !this.onComplete) return false
    this.onComplete()
    return true
  }
}
