import { util } from '../codec'
import { all, field, numExpAmount, recordType } from '../fields'

/** Exponents of old records that were stored without one. */
export const decimalDigits = { headSize: 3, height: 3, weight: 4 } as const

export const toGrowTrackTypeItem = recordType(
  'GROW',
  all(
    numExpAmount('weight', decimalDigits.weight),
    numExpAmount('height', decimalDigits.height),
    numExpAmount('headSize', decimalDigits.headSize),
  ),
)

export const toGrowMilestoneTrackTypeItem = recordType('GROW.MILESTONE', field('milestoneName', util.string))
