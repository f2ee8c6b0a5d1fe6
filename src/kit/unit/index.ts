/** Amounts in a unit of the user's choice, which the next entry starts with. */
export { AmountEditor, type AmountEditorProps } from './AmountEditor'
export { AmountSupport } from './AmountSupport'
export { type AmountName, applyLastUnits, hasAmountChanges } from './units'
