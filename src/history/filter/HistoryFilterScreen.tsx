import { type FormScreenProps, FormSupport, RadioEditor, useFormFields, withFormScreen } from '~/component'
import { useChildKey, useFamilyUserConfig, useRootModel } from '~/component/model'
import { FilterSheet, GroupChoice } from '~/kit/filter/FilterSheet'
import { Rows, setWith } from '~/kit/sheet'
import { FamilyUserConfigKeyz } from '~/model/userConfigTrack'
import type { LocalHistoryConfigModel } from '~/model/userModel/localConfigz'
import type { Navigation, ScreenProps } from '~/navigation'
import { View } from '~/platform/ui'
import { TrackGroup } from '~/track/TrackGroup'
import { Sep } from '~/ui/Sep'
import { type HistoryFilter, readFilter, toStoredFilter } from './historyFilter'

type Route = '/select/historyFilter'

/** Narrows the history to entries with notes or photos, and to some groups. */
export function HistoryFilterScreen({ navigation }: ScreenProps<Route>) {
  const config = useRootModel()?.user().localHistoryConfig()
  return config ? <FilterForm config={config} navigation={navigation} /> : null
}

class HistoryFilterSupport extends FormSupport<HistoryFilter> {
  private readonly config: LocalHistoryConfigModel

  constructor(config: LocalHistoryConfigModel) {
    super()
    this.config = config
  }

  override createEmptyForm(): HistoryFilter {
    return readFilter(null)
  }
  override async loadForm(): Promise<HistoryFilter> {
    return readFilter((await this.config.get()).historyFilter)
  }
  override async save(form: HistoryFilter): Promise<void> {
    await this.config.setItemz({ historyFilter: toStoredFilter(form) })
  }
}

interface Props extends FormScreenProps<HistoryFilter> {
  config: LocalHistoryConfigModel
  navigation: Navigation<Route>
}

const FilterForm = withFormScreen<HistoryFilter, unknown, Props>(
  Choices,
  ({ config }) => new HistoryFilterSupport(config),
)

function Choices(props: Props) {
  const { form } = props
  const { errors, pick } = useFormFields(props)
  const { child, familyKey } = useChildKey()
  const { familyUserConfig } = useFamilyUserConfig({ familyKey })
  const groupz = (familyUserConfig ? FamilyUserConfigKeyz.from(familyUserConfig, child).trackGroupKeyz : [])
    .map((key) => TrackGroup.byKey[key])
    .filter(({ inHistory }) => inHistory !== false)

  const choice = (member: keyof HistoryFilter, key: string) => ({
    value: form[member].has(key),
    onChange: (on: boolean) => pick(`${member}_${key}`, { [member]: setWith(form[member], key, on) }),
    hideAddIcon: true,
    testID: `filter_${key}`,
  })
  return (
    <FilterSheet errors={errors} form={props}>
      <Rows>
        <RadioEditor {...choice('trackSpecial', 'note')} label="Notes" tagClick="note_trackSpecial_historyfilter" />
        <RadioEditor {...choice('trackSpecial', 'photo')} label="Photos" tagClick="photo_trackSpecial_historyfilter" />
      </Rows>
      <View style={{ height: 24 }} />
      {groupz.length > 0 && <Sep />}
      <Rows>
        {groupz.map(({ key }) => (
          <GroupChoice
            {...choice('trackGroup', key)}
            key={key}
            tagClick="trackType_historyfilter"
            trackGroupKey={key}
          />
        ))}
      </Rows>
    </FilterSheet>
  )
}
