import type { ReactNode } from 'react'
import type { FormFields } from '~/component'
import { InsetButton, Rows, ScreenSheet, type ScreenSheetProps } from '~/kit/sheet'
import type { ReminderTypeItem } from '~/model/reminder/type'
import { Caption } from '~/ui/text'
import { useUi } from '~/ui/uiConfig'
import { isCreateNav, type ReminderFormProps } from './withReminderForm'

interface Props<Form extends object> extends ScreenSheetProps {
  editor: ReminderFormProps<Form>
  fields: FormFields<Form>
  kind: ReminderTypeItem
  /** Between the rows and "Delete". */
  footer?: ReactNode
}

/** All of a reminder's editor but its rows, which are the children. */
export function ReminderSheet<Form extends object>({ children, editor, fields, footer, kind, ...sheet }: Props<Form>) {
  const { color } = useUi()
  return (
    <ScreenSheet
      formError={fields.errors}
      headerBackOnPress={editor.onCancel}
      headerRightOnPress={editor.onSave}
      headerRightTitle="Save"
      // light at night too, as the headers of the records' editors are
      headerStyle={{ backgroundColor: color.std[kind.colorKey], disabledColor: color.std.kuviBlueLight50 }}
      headerTitleStyle={{ color: color.kuviBlueDark }}
      navigation={editor.navigation}
      onReset={fields.closeField}
      {...sheet}
    >
      <Rows>{children}</Rows>
      {footer}
      {!isCreateNav(editor) && (
        <InsetButton
          label="Delete"
          onPress={() => editor.onDelete()}
          secondary
          style={{ color: color.redError, marginTop: 16 }}
          tagClick={fields.tag('delete')}
          testID="delete"
        />
      )}
    </ScreenSheet>
  )
}

/** A sentence below the rows. */
export const Note = ({ children }: { children: string }) => (
  <Caption center lineHeight={20} style={{ marginHorizontal: 24, marginTop: 16 }}>
    {children}
  </Caption>
)
