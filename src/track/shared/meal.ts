/** The foods of a meal as lines of text. */
import type { EnumOf } from '~/util/enum'
import { compareText } from '~/util/list'
import type { FoodDetailTypeItem } from '../enum/foodDetailType'
import type { DetailItem, FoodDetail, TrackForm } from '../types'
import { sortedEntries } from './countByName'
import { joinComma, joinLine } from './text'

/** "Vegetable • Allergic Reaction • Some, Liked, Purée/Steamed • the note" */
export function foodLine(types: EnumOf<FoodDetailTypeItem>, detail: FoodDetail, lead?: string): string {
  const choices = types.all
    .filter(({ excludeFromEntryDetail }) => !excludeFromEntryDetail)
    .map((type) => {
      const labels = type.toKeyz(detail[type.prop]).flatMap((key) => type.enum.byKey[key]?.label ?? [])
      return labels.sort(compareText).join('/')
    })
  return joinLine(lead, detail.allergy && 'Allergic Reaction', joinComma(...choices), detail.note)
}

/** A line for each food, in the order of names. */
export function foodItemz(types: EnumOf<FoodDetailTypeItem>, foodz: TrackForm['foodz']): DetailItem[] | undefined {
  const itemz = sortedEntries(foodz).flatMap(([label, food]) => (food ? [{ label, body: food === true ? undefined : foodLine(types, food) }] : []))
  return itemz.length > 0 ? itemz : undefined
}
