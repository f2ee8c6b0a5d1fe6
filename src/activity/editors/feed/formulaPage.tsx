import type { EditorForm, EditorProps } from '~/kit/editor'
import { SearchList } from '~/kit/search'
import type { ScreenPageProps } from '~/kit/sheet'
import { useTrackSetValuez, wasUsed } from '~/kit/toggle'
import { allFormulaNamez } from '~/track/setType'
import { type BottleExtra, pickFormula } from './bottle'

type Editor = EditorProps<EditorForm, BottleExtra>

export const FORMULA_PAGE = 'formulaBrendList'

/** The `pages` of a sheet with a bottle. */
export const formulaPage = (editor: Editor) => ({
  [FORMULA_PAGE]: (page: ScreenPageProps) => <Formulas {...page} editor={editor} />,
})

function Formulas({ editor, onDone, resetRef }: ScreenPageProps & { editor: Editor }) {
  const { extraData, familyKey, form, merge } = editor
  return (
    <SearchList
      autoCapitalize="words"
      data={useTrackSetValuez('FEED.BOTTLE:formulaNamez', { familyKey }, allFormulaNamez)}
      labelAll="Formulas"
      labelRecent="Recently Given"
      matchRecent={wasUsed}
      onChange={(name) => merge(pickFormula(form, name, extraData?.enableBreastMilk))}
      onDone={onDone}
      placeholder="Add Formula"
      ref={resetRef}
      tagBase="formulaName_feedBottle"
      value={form.formulaName}
    />
  )
}
