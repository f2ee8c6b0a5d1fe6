/*
 * Carries the track configuration of one child between the family model and the form.
 * `createEmptyForm` gives what is shown at first, `loadForm` reads the stored choice,
 * `withEntered` carries over what was changed in between, and `save` writes the result under the
 * child's key.
 */
import { FormSupport } from '~/component'
import type { ListedChild } from '~/model/childType'
import type { FamilyModel } from '~/model/familyModel/FamilyModel'
import type { RootModel } from '~/model/rootModel/RootModel'
import { assert } from '~/util/assert'
import { type TrackConfigForm, toConfigChange, toForm, withSwitched } from './trackConfigForm'

interface Props {
  childKey: string
  childz: readonly ListedChild[] | null
  familyKey: string
  rootModel: RootModel
}

export class FamilyTrackConfigFormSupport extends FormSupport<TrackConfigForm> {
  private readonly props: Props
  private readonly family: FamilyModel

  constructor(props: Props) {
    super()
    const family = props.rootModel.user().family(props.familyKey)
    assert(family, `unknown family '${props.familyKey}'`)
    this.family = family
    this.props = props
  }

  /**
   * With no stored choice passed, `toForm` switches all types on. A child that isn't found, or a
   * list that is null, counts as 'CHILD'.
   */
  override createEmptyForm(): TrackConfigForm {
    const { childKey, childz } = this.props
    return toForm(childz?.find(({ key }) => key === childKey)?.childTypeKey ?? 'CHILD')
  }

  override async loadForm(): Promise<TrackConfigForm> {
    const { childKey } = this.props
    const [childz, config] = await Promise.all([
      this.family.familyChildzIncludeDisabled().get(),
      this.family.familyUserConfig().get(),
    ])
    const own = config.childz?.[childKey]
    // The child's own choice goes before the family's. Only `own` is passed for the switches below
    // the types, so without one they take their defaults.
    return toForm(childz.find(({ key }) => key === childKey)?.childTypeKey, own ?? config, own)
  }

  /** Switch by switch: the list that was shown meanwhile has everything on. */
  override withEntered(loaded: TrackConfigForm, entered: TrackConfigForm, shown: TrackConfigForm): TrackConfigForm {
    const order = entered.order === shown.order ? loaded.order : entered.order
    // Rows are compared by position, which holds because `withSwitched` keeps their order. A row
    // that was switched off by hand is flipped only if the loaded one is still on.
    return entered.enabled
      .filter(({ value }, at) => value !== shown.enabled[at]?.value)
      .reduce(
        (form, { key, value }) =>
          form.enabled.some((row) => row.key === key && row.value !== value) ? withSwitched(form, key) : form,
        { ...loaded, order },
      )
  }

  override async save(form: TrackConfigForm): Promise<void> {
    await this.family.familyUserConfig().updateChildConfig(toConfigChange(form), this.props.childKey)
  }
}
