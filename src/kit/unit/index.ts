/** Amounts in a unit of the user's choice, which the next entry starts with. */
export { AmountEditor } from './AmountEditor'
export { AmountSupport } from './AmountSupport'
export { applyLastUnits, hasAmountChanges } from './units'
