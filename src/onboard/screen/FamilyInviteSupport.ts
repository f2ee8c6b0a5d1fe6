/*
 * Holds the rules of the invitation form: what it starts with, when it may be saved and what
 * happens afterwards. An invitation key switches it from creating to showing an existing
 * invitation, which can be deleted but not saved. What save learns about the mail is kept in
 * mailed until complete reads it, so complete relies on save having run first.
 */
import { shareUrl } from '~/client/constants'
import { FormSupport, type SubmitKind } from '~/component'
import type { FamilyInvitezModel } from '~/model/familyModel/familyInvitez'
import type { RootModel } from '~/model/rootModel/RootModel'
import type { Mailed } from '~/platform'
import { alert } from '~/platform/ui'
import { assert } from '~/util/assert'

export type InviteForm = { readonly email: string | null; readonly name: string | null; readonly dt: Date | null }

interface Props {
  familyKey?: string | null
  /** Of an invitation that waits for its answer; such a one can only be taken back. */
  familyInviteKey?: string
  rootModel: RootModel | null
  /** What comes next, where going back isn't it. */
  onComplete?: (invitation: Mailed) => unknown
}

export class FamilyInviteSupport extends FormSupport<InviteForm, { isCreate: boolean }> {
  override readonly extraData: { isCreate: boolean }
  private readonly familyInviteKey: string | undefined
  private readonly invitez: FamilyInvitezModel
  private readonly onComplete: Props['onComplete']
  /**
   * Replaced by the result of each successful save; until then it counts as mailed, so no notice
   * is due.
   */
  private mailed: Mailed = { sendsMail: true }

  constructor({ familyInviteKey, familyKey, onComplete, rootModel }: Props) {
    super()
    // A missing key, model or family all end in undefined here, and the assertion then throws, so
    // an instance always has a family to work on.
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
    // Undefined means that there is nothing to load: either the form is for a new invitation, or,
    // below, the key is no longer among the family's invitations.
    if (!familyInviteKey) return undefined
    const invite = (await this.invitez.get()).find(({ key }) => key === familyInviteKey)
    return invite && { dt: null, email: invite.email ?? null, name: invite.name ?? null }
  }

  override canSave({ email, name }: InviteForm): boolean {
    // Both fields must be filled in, and an existing invitation can't be saved at all.
    return this.extraData.isCreate && !!email && !!name
  }

  override async save(form: InviteForm): Promise<void> {
    // Guards the same rule for a caller that saves without asking canSave.
    if (!this.extraData.isCreate) throw this.error({ form: 'uneditable' })
    this.mailed = await this.invitez.create(form)
  }

  override async delete(): Promise<void> {
    if (this.familyInviteKey) await this.invitez.delete(this.familyInviteKey)
  }

  override complete(form: InviteForm, kind: SubmitKind): boolean {
    // After a deletion there is no notice and no next step.
    if (kind !== 'save') return false
    if (!this.mailed.sendsMail) tellWayIn(form)
    this.onComplete?.(this.mailed)
    // True only if the caller supplied a next step. A save on a server without mail and without
    // onComplete shows the notice and still returns false.
    return !!this.onComplete
  }
}

/** Nobody else tells the invited, and their address is all that lets them in. */
const tellWayIn = ({ email, name }: InviteForm) =>
  alert(
    'Invitation Saved',
    `This server sends no emails, so please tell ${name} yourself: open ${shareUrl} and sign up or log in with ${email}.`,
  )
