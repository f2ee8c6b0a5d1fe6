/*
 * Lets somebody choose which groups the list of all entries shows. The stored filter is read into
 * a set, each choice replaces that set in the form, and save turns it back into the stored shape.
 * Both directions go through the helpers of allEntriesFilter, so the form never handles that shape
 * itself.
 */
import { type FormScreenProps, FormSupport, useFormFields, withFormScreen } from '~/component'
import { useRootModel } from '~/component/model'
import { FilterSheet, GroupChoice } from '~/kit/filter/FilterSheet'
import { Rows, setWith } from '~/kit/sheet'
import { trackGroupKeyz } from '~/model/familyModel/read/pregnancyWeek'
import type { LocalPregnancyConfigModel } from '~/model/userModel/localConfigz'
import type { Navigation, ScreenProps } from '~/navigation'
import { readFilter, toStoredFilter } from './allEntriesFilter'

type Route = '/pregnancy/select/allEntriesFilter'

/** Narrows the list of all entries to some kinds. */
export function AllEntriesFilterScreen({ navigation }: ScreenProps<Route>) {
  const config = useRootModel()?.user().localPregnancyConfig()
  // Draws nothing while there is no root model; the form can thus rely on a config.
  return config ? <FilterForm config={config} navigation={navigation} /> : null
}

interface Form {
  /**
   * Read-only, as a choice has to bring a new set instead of changing this one.
   */
  trackGroup: ReadonlySet<string>
}

class AllEntriesFilterSupport extends FormSupport<Form> {
  private readonly config: LocalPregnancyConfigModel

  constructor(config: LocalPregnancyConfigModel) {
    super()
    this.config = config
  }

  override createEmptyForm(): Form {
    return { trackGroup: new Set() }
  }
  override async loadForm(): Promise<Form> {
    // A set of its own, built from what readFilter gives for the stored value.
    return { trackGroup: new Set(readFilter((await this.config.get()).allEntriesFilter)) }
  }
  override async save({ trackGroup }: Form): Promise<void> {
    await this.config.setItemz({ allEntriesFilter: toStoredFilter(trackGroup) })
  }
}

interface Props extends FormScreenProps<Form> {
  config: LocalPregnancyConfigModel
  navigation: Navigation<Route>
}

/**
 * The support is made from the props, since it needs the config to load and save.
 */
const FilterForm = withFormScreen<Form, unknown, Props>(Choices, ({ config }) => new AllEntriesFilterSupport(config))

function Choices(props: Props) {
  const { trackGroup } = props.form
  const { errors, pick } = useFormFields(props)
  // Should setWith give nothing back, an empty set takes its place, because each row calls `has`
  // on it.
  return (
    <FilterSheet errors={errors} form={props}>
      <Rows>
        {trackGroupKeyz.map((key) => (
          <GroupChoice
            key={key}
            onChange={(on) => pick(key, { trackGroup: setWith(trackGroup, key, on) ?? new Set() })}
            tagClick="trackGroup_allEntriesFilter"
            trackGroupKey={key}
            value={trackGroup.has(key)}
          />
        ))}
      </Rows>
    </FilterSheet>
  )
}
