/*
 * Holds the two genders with their labels, once as a lookup and once as form choices, both built
 * from the list `all`. The choices are sorted by label, so Boy comes before Girl there.
 */
import { EnumItem, type EnumOf } from '~/util/enum'
import { sortBy } from '~/util/list'
import { dict } from '~/util/value'

export type GenderKey = 'FEMALE' | 'MALE'

class GenderItem extends EnumItem {
  declare readonly key: GenderKey
  readonly label: string

  constructor(key: GenderKey, label: string) {
    super(key)
    this.label = label
  }
}

const all = [new GenderItem('FEMALE', 'Girl'), new GenderItem('MALE', 'Boy')]

export const Gender: EnumOf<GenderItem> = {
  all,
  allKeyz: all.map(({ key }) => key),
  byKey: dict<GenderItem | undefined>(all.map((item) => [item.key, item])),
}

/** As a form offers them. */
export const genderChoices = sortBy(
  all.map(({ key, label }) => ({ label, value: key })),
  ({ label }) => label,
)
