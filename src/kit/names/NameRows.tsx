import type { ReactNode } from 'react'
import { LabeledRow, NavigateEditingField } from '~/component'
import { View } from '~/platform/ui'
import { useUi } from '~/ui/uiConfig'
import type { AnyEditor } from '../editor'
import { DeleteRowButton, RowGroup, showConfirmDeleteDialog } from '../sheet'
import { type NameList, pageKeyOf } from './nameLists'
import { namesOf, withoutName } from './nameMap'

interface ListProps {
  editor: AnyEditor
  list: NameList
}

/** The row that opens a list, and a row for each name picked from it. */
export function NameRows({ editor, list, renderRow }: ListProps & { renderRow?: (name: string) => ReactNode }) {
  const { color } = useUi()
  const map = editor.form[list.field]
  const askToRemove = (name: string) =>
    showConfirmDeleteDialog({
      title: `Remove ${list.noun}`,
      body: `Do you want to remove ${name}?`,
      // the form may have changed while the question stood
      onConfirm: () =>
        editor.onChangeForm((form) => ({ ...form, [list.field]: withoutName<unknown>(form[list.field], name) })),
    })
  return (
    <RowGroup>
      <OpenNamesRow editor={editor} list={list} />
      {namesOf(map).map((name) => (
        <View key={name} style={{ alignItems: 'center', backgroundColor: color.whiteSurface, flexDirection: 'row' }}>
          <DeleteRowButton accessibilityLabel={`Remove ${name}`} onPress={() => askToRemove(name)} style={remove} />
          <View style={{ flex: 1 }}>{renderRow?.(name) ?? <LabeledRow {...nameRow} label={name} />}</View>
        </View>
      ))}
    </RowGroup>
  )
}

/** `editLabel` stands in it once a name is picked. */
export function OpenNamesRow({ editLabel = 'Edit', editor, list }: ListProps & { editLabel?: string | null }) {
  return (
    <NavigateEditingField
      emptyLabel={namesOf(editor.form[list.field]).length > 0 ? editLabel : 'Add'}
      label={list.label}
      onPress={() => editor.openPage(pageKeyOf(list))}
      tagClickEdit={editor.tag(list.click)}
      testID={list.field}
    />
  )
}

/** A name is shown whole, however long: two medicines may differ in their last word. */
export const nameRow = { autoHeight: true, indent: -16, labelNumberOfLines: null } as const
const remove = { width: 48 }
