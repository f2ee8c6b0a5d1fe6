import { StackActions } from '@react-navigation/native'
import { tagEvent } from '~/client/tag'
import { FormSupport, type SubmitKind } from '~/component'
import { formErrorOf } from '~/component/form/handlingFormError'
import { askToDiscard } from '~/kit/sheet/askToDiscard'
import { type ChildForm, type ListedChild, validateChild } from '~/model/childType'
import type { ChildModel } from '~/model/familyModel/childModel/ChildModel'
import type { RootModel } from '~/model/rootModel/RootModel'
import type { UserModel } from '~/model/userModel/UserModel'
import type { Navigation } from '~/navigation'
import { assert } from '~/util/assert'
import { pushKey } from '~/util/dbKey'
import { type FormErrorMap, hasError } from '~/util/formError'
import { isEqual } from '~/util/value'
import { ChildActionRegistry } from './actionRegistry'

export interface ProfileProps {
  /** The one that is edited. */
  profile?: ListedChild
  navigation: Navigation
  rootModel: RootModel
}
export interface ProfileExtra {
  /** Why the last removal failed; the sheet that asked for it covers the form's own error. */
  deleteError: FormErrorMap | null
}

/** What the forms of all kinds of profile have in common. */
export abstract class ProfileSupport<Form extends object> extends FormSupport<Form, ProfileExtra> {
  override readonly extraData: ProfileExtra = { deleteError: null }
  protected readonly navigation: Navigation
  protected readonly profile: ListedChild | undefined
  protected readonly user: UserModel
  /** Chosen beforehand, so that a second Save after a failure makes no second profile and no second family. */
  protected readonly newKeyz = { childKey: pushKey(), familyKey: pushKey() }
  protected readonly deleteEvent: string = ChildActionRegistry.event
  protected readonly discardClick: string | undefined
  protected readonly initialForm: Form

  constructor({ navigation, profile, rootModel }: ProfileProps, initialForm: Form) {
    super()
    this.navigation = navigation
    this.profile = profile
    this.user = rootModel.user()
    this.initialForm = initialForm
  }

  /** As much of the form as counts when it is left. */
  protected comparable(form: Form): object {
    return form
  }

  override createEmptyForm(): Form {
    return this.initialForm
  }

  override async cancel(form: Form): Promise<void> {
    if (isEqual(this.comparable(form), this.comparable(this.initialForm))) return
    if (!(await askToDiscard({ click: this.discardClick }))) throw this.error({})
  }

  override async delete(): Promise<void> {
    this.extraData.deleteError = null
    try {
      await this.profileModel().delete()
    } catch (failure) {
      this.extraData.deleteError = formErrorOf(failure) ?? { form: 'unknown' }
      throw failure
    }
  }

  /** Only a removal that has succeeded comes here. */
  override complete(_form: Form, kind: SubmitKind): boolean {
    if (kind !== 'delete') return false
    tagEvent(this.deleteEvent)
    const { navigation } = this
    // without the list beneath, it takes this screen's place; with no target it would take only the sheet's
    navigation.dispatch({
      ...StackActions.popTo('/account/family/list', { toast: 'Your family has been updated' }),
      target: navigation.getState().key,
    })
    return true
  }

  /** Before anything is made for a new profile, such as its family. */
  protected check(child: ChildForm): void {
    const errors = validateChild(child)
    if (hasError(errors)) throw this.error(errors)
  }

  protected profileModel(): ChildModel {
    const { profile } = this
    const model = profile && this.user.family(profile.familyKey)?.child(profile.key)
    assert(model, 'profile.missing')
    return model
  }
}
