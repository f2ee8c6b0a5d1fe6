import { FormSupport } from '~/component'
import type { ListedChild } from '~/model/childType'
import type { FamilyModel } from '~/model/familyModel/FamilyModel'
import type { RootModel } from '~/model/rootModel/RootModel'
import { assert } from '~/util/assert'
import { type TrackConfigForm, toConfigChange, toForm } from './trackConfigForm'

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
    return toForm(childz.find(({ key }) => key === childKey)?.childTypeKey, own ?? config, own)
  }

  override async save(form: TrackConfigForm): Promise<void> {
    await this.family.familyUserConfig().updateChildConfig(toConfigChange(form), this.props.childKey)
  }
}
