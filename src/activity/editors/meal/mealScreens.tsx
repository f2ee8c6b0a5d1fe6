import { useMemo } from 'react'
import { DatetimeEditor } from '~/component'
import { NoteEditor } from '~/kit/detail'
import {
  blankForm,
  type EditorForm,
  type EditorProps,
  EditorSheet,
  EditorSupport,
  withEditorScreen,
} from '~/kit/editor'
import { foods, type NameList, namePages, namesOf, OpenNamesRow } from '~/kit/names'
import { ToggleImageGroup, useTrackSetValuez } from '~/kit/toggle'
import { MealType } from '~/track/enum/mealType'
import { useUi } from '~/ui/uiConfig'
import { ListIcon } from '../ListIcon'
import { FoodEntry } from './FoodEntry'
import { babyMeal, foodIcon, type MealKind, parentMeal } from './mealKinds'

class MealSupport extends EditorSupport {
  override createEmptyForm(): EditorForm {
    return blankForm({ foodz: null, mealTypeKey: null })
  }
}

export const FeedSolidScreen = withEditorScreen(Meal, 'FEED.SOLID', new MealSupport())
export const ParentFeedScreen = withEditorScreen(Meal, 'PARENT_FEED', new MealSupport())

function Meal(editor: EditorProps) {
  const { familyKey, field, form, trackTypeKey } = editor
  const kind = trackTypeKey === 'PARENT_FEED' ? parentMeal : babyMeal
  const list = useMemo(() => foodsOf(kind), [kind])
  const known = useTrackSetValuez(`${trackTypeKey}:foodz`, { familyKey })
  const categoryOf = (name: string) => known?.find(({ key }) => key === name)?.foodCategoryKey
  return (
    <EditorSheet editor={editor} hideCreator={kind.isParent} pages={namePages(editor, list)}>
      <MealTypes {...editor} />
      <DatetimeEditor {...field('beginDt')} label="Start Time" />
      <OpenNamesRow editLabel={null} editor={editor} list={list} />
      {namesOf(form.foodz).map((name) => (
        <FoodEntry key={name} editor={editor} kind={kind} knownCategoryKey={categoryOf(name)} name={name} />
      ))}
      <NoteEditor {...field('note')} label="Notes" />
    </EditorSheet>
  )
}

const foodsOf = (kind: MealKind): NameList => ({
  ...foods,
  renderIcon: (name, row) => <ListIcon getImageProps={foodIcon(kind, name, row?.foodCategoryKey)} />,
})

function MealTypes({ form, pick, tag }: EditorProps) {
  const ui = useUi()
  return (
    <ToggleImageGroup
      data={MealType.all.map(({ getImageProps, key, label }) => ({
        imageProps: getImageProps(ui),
        label,
        onChange: (on: boolean) => pick('mealTypeKey', { mealTypeKey: on ? key : null }),
        tagClick: tag('mealType'),
        value: form.mealTypeKey === key,
      }))}
      large
      row
    />
  )
}
