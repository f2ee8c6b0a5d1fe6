import type { FoodDetail } from '~/commons/types'
import { CheckboxEditor, Expand, MultiImage, TextareaEditor } from '~/component'
import type { AnyEditor } from '~/kit/editor'
import { withEntry } from '~/kit/names'
import { RowGroup } from '~/kit/sheet'
import { ToggleImageGroup } from '~/kit/toggle'
import { FoodCategory } from '~/track/enum/foodDetail'
import { Sep } from '~/ui/Sep'
import { useUi } from '~/ui/uiConfig'
import { foodIcon, type MealKind } from './mealKinds'

interface Props {
  editor: AnyEditor
  kind: MealKind
  name: string
  /** From the catalogue or from an earlier meal. Only a food without one is asked for its category. */
  knownCategoryKey: string | undefined
}

/** One food of a meal: a line that sums it up, and opens to its details. */
export function FoodEntry({ editor, kind, knownCategoryKey, name }: Props) {
  const { editing, form, merge, onEditing, tag } = editor
  const ui = useUi()
  const stored = form.foodz?.[name]
  const food = typeof stored === 'object' ? stored : {}
  const categoryKey = food.foodCategoryKey ?? knownCategoryKey
  const change = (patch: FoodDetail) => merge({ foodz: withEntry(form.foodz, name, { ...food, ...patch }) })
  const row = (part: string) => ({
    editing: editing[`${name}_${part}`] === true,
    onEditing: onEditing(`${name}_${part}`),
    tagClickEdit: tag(`${part}_foodItem`),
    testID: `${name}_${part}`,
  })
  const details = kind.details.all.filter(({ prop }) => prop !== 'foodCategoryKey' || !knownCategoryKey)
  return (
    <Expand.WithState
      autoHeight
      collapsed
      icon={<MultiImage imageProps={foodIcon(kind, name, categoryKey)(ui)} style={icon} />}
      info={kind.type.getFoodDetailItem(food, FoodCategory.byKey[categoryKey ?? '']?.label)}
      infoNumberOfLines={null}
      label={name}
      labelNumberOfLines={null}
      style={{ paddingVertical: 8 }}
    >
      <Sep />
      <RowGroup>
        {details.map((detail) => (
          <ToggleImageGroup
            key={detail.key}
            data={detail.enum.all.map(({ getImageProps, key, label }) => ({
              imageProps: getImageProps(ui),
              label,
              onChange() {
                onEditing(`${name}_${detail.prop}`)(true)
                change({ [detail.prop]: detail.toggleKey(food[detail.prop], key) })
              },
              tagClick: tag(`${detail.key}_foodItem`),
              value: detail.isChecked(food[detail.prop], key),
            }))}
            style={{ paddingHorizontal: 8, paddingVertical: 12 }}
          />
        ))}
        <TextareaEditor
          {...row('note')}
          label={`Notes for ${name}`}
          onChange={(note) => change({ note: note || undefined })}
          value={food.note}
        />
        {!kind.isParent && (
          <CheckboxEditor
            {...row('allergy')}
            label="Allergic Reaction"
            onChange={(on) => change({ allergy: on || undefined })}
            value={food.allergy}
          />
        )}
      </RowGroup>
    </Expand.WithState>
  )
}

const icon = { height: 48, marginRight: 4, width: 48 }
