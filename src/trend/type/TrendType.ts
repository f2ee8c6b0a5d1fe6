import type { EnumOf } from '~/util/enum'
import { dict } from '~/util/value'
import { TrendTypeItem } from '../sum/TrendTypeItem'
import { diaperTrendz } from './diaper'
import { feedTrendz } from './feed'
import { parentTrendz } from './parent'
import { pumpTrendz } from './pump'
import { sleepTrendz } from './sleep'

const all = Object.entries({ ...feedTrendz, ...pumpTrendz, ...diaperTrendz, ...sleepTrendz, ...parentTrendz }).map(
  ([key, props]) => new TrendTypeItem(key, props),
)

/** The catalogue of trends, in the order of their rows within a section. */
export const TrendType: EnumOf<TrendTypeItem> = {
  all,
  allKeyz: all.map(({ key }) => key),
  byKey: dict(all.map((type) => [type.key, type])),
}
