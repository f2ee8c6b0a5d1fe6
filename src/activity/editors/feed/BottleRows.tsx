import { volume } from '~/commons/unit'
import { Button, DatetimeEditor, FixedRow, NavigateEditingField } from '~/component'
import { beginOfTyped, type EditorForm, type EditorProps } from '~/kit/editor'
import { RowGroup } from '~/kit/sheet'
import { ToggleGroup } from '~/kit/toggle'
import { AmountEditor } from '~/kit/unit'
import { View } from '~/platform/ui'
import { formatAmount } from '~/track/shared/amount'
import { Body } from '~/ui/text'
import { useUi } from '~/ui/uiConfig'
import { now } from '~/util/clock'
import {
  type BottleAmount,
  type BottleExtra,
  type BottleType,
  breastMilk,
  formula,
  hasTypeToggles,
  switchType,
  totalTexts,
  unitKeyOf,
} from './bottle'
import { FORMULA_PAGE } from './formulaPage'
import type { Suggestions } from './useSuggestions'

interface Props {
  editor: EditorProps<EditorForm, BottleExtra>
  suggestions: Suggestions
}

/** What the bottle held, when, and how much of it. */
export function BottleRows(props: Props) {
  const { extraData, field, form, openPage } = props.editor
  const ui = useUi()
  const { bottleTypeBreastMilk: hasMilk, bottleTypeFormula: hasFormula } = form
  const hasToggles = hasTypeToggles(extraData?.initialForm ?? form, extraData ?? {})
  const labelOf = (type: string) => (hasToggles ? `${type} Amount` : 'Amount')
  return (
    <RowGroup>
      {hasToggles && <TypeToggles {...props} />}
      <DatetimeEditor {...field('beginDt')} label="Start Time" tagClickEdit="beginDt_feedBottle" />
      {(hasFormula || (!hasToggles && extraData?.enableFormula)) && (
        <NavigateEditingField
          emptyLabel="Select"
          label="Formula Brand"
          onPress={() => openPage(FORMULA_PAGE)}
          tagClickEdit="formulaName_feedBottle"
          testID="formulaName"
          value={form.formulaName}
        />
      )}
      {!hasMilk && !hasFormula && <AmountRow {...props} label="Amount" name="bottleVolume" />}
      {hasFormula && <AmountRow {...props} label={labelOf('Formula')} name="bottleFormulaVolume" />}
      {hasMilk && <AmountRow {...props} label={labelOf('Breast Milk')} name="bottleBreastMilkVolume" />}
      {hasMilk && hasFormula && (
        <FixedRow
          label="Total"
          style={{ backgroundColor: ui.color.whiteSurface }}
          testID="total"
          value={totalTexts(form, ui)}
        />
      )}
    </RowGroup>
  )
}

function TypeToggles({ editor: { extraData, form, pick } }: Props) {
  const toggle = (type: BottleType, along?: EditorForm) => ({
    onChange: (on: boolean) => pick(type.flag, { ...(on && along), ...switchType(form, type, on) }),
    testID: type.flag,
    value: form[type.flag],
  })
  // the brand isn't stored while formula is off, so a form that came back from the store has lost it
  const brand = { formulaName: form.formulaName ?? extraData?.prevFormulaName }
  return (
    <ToggleGroup
      data={[
        { ...toggle(breastMilk), label: 'breast\nmilk', tagClick: 'breastMilk_bottle' },
        { ...toggle(formula, brand), label: 'formula', tagClick: 'formula_bottle' },
      ]}
    />
  )
}

const words = {
  bottleVolume: { click: 'volume', last: 'amount' },
  bottleFormulaVolume: { click: 'volumeFormula', last: 'formula amount' },
  bottleBreastMilkVolume: { click: 'volumeBreastMilk', last: 'breast milk amount' },
}

function AmountRow({ editor, label, name, suggestions }: Props & { label: string; name: BottleAmount }) {
  const { form, merge } = editor
  const ui = useUi()
  const suggestion = suggestions.of(name)
  // a combined feed has no time until something is entered
  const begin = () => {
    if (!form.beginDt) merge(beginOfTyped(form, { length: 0 }, now()))
  }
  const accept = () => {
    suggestions.accept(name)
    begin()
  }
  return (
    <>
      <AmountEditor
        defaultUnitKey={unitKeyOf(form, name)}
        digits={digits}
        editor={editor}
        label={label}
        name={name}
        onType={begin}
        tagClickEdit={`${words[name].click}_feedBottle`}
        unitType={volume}
      />
      {suggestion && (
        <SuggestRow
          label={`Use last ${words[name].last}: ${formatAmount(volume, suggestion, ui)}?`}
          onAccept={accept}
          testID={`${name}!suggest`}
        />
      )}
    </>
  )
}

function SuggestRow({ label, onAccept, testID }: { label: string; onAccept: () => void; testID: string }) {
  const { color } = useUi()
  return (
    <View style={[suggestRow, { backgroundColor: color.whiteSurface }]}>
      <Body size={14} style={{ flex: 1 }}>
        {label}
      </Body>
      <Button
        accessibilityLabel={`${label} Yes`}
        label="Yes"
        onPress={onAccept}
        secondary
        style={yes}
        testID={testID}
      />
    </View>
  )
}

const digits = { maxFrac: 2, maxWhol: 4 }
const suggestRow = {
  alignItems: 'center',
  flexDirection: 'row',
  gap: 12,
  paddingBottom: 12,
  paddingHorizontal: 16,
} as const
const yes = { borderRadius: 22, borderWidth: 1 }
