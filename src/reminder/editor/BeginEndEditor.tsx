import { DatetimeEditor, type FormFields, NavigateEditingField } from '~/component'
import { KeyboardScreen, Rows } from '~/kit/sheet'
import { useUi } from '~/ui/uiConfig'
import { char } from '~/util/char'
import { toTimePartial, withEnd } from '~/util/date'
import { timePartial } from '~/util/format'
import { type Hours, toDt } from './hours'
import { Note } from './ReminderSheet'

interface RowProps {
  label: string
  value: Hours
  onPress(): void
  tagClickEdit: string | undefined
}

/** The row that says a reminder's hours and leads to their page. */
export function BeginEndEditor({ value: { begin, end }, ...row }: RowProps) {
  const ui = useUi()
  const text = [timePartial(begin, ui), '-', timePartial(end, ui)].join(char.nnbsp)
  return <NavigateEditingField {...row} fixedChildren value={text} />
}

export interface HoursTexts {
  labelBegin?: string
  labelEnd?: string
  labelInfo?: string
}
interface PageProps extends HoursTexts, Pick<FormFields<object>, 'editing' | 'onEditing'> {
  value: Hours
  onChange(value: Hours): void
}

export function BeginEndEditorScreen({
  editing,
  labelBegin = 'From',
  labelEnd = 'To',
  labelInfo,
  onChange,
  onEditing,
  value,
}: PageProps) {
  const ui = useUi()
  const row = (which: keyof Hours, name: string, label: string) => (
    <DatetimeEditor
      editing={editing[name]}
      fixedChildren
      formatter={() => timePartial(value[which], ui)}
      label={label}
      mode="time"
      onChange={(picked) => onChange(withEnd(value, which, toTimePartial(picked)))}
      onEditing={onEditing(name)}
      testID={name}
      value={toDt(value[which])}
    />
  )
  return (
    <KeyboardScreen safeAreaInset={belowHeader}>
      <Rows>
        {row('begin', 'nightBegin', labelBegin)}
        {row('end', 'nightEnd', labelEnd)}
      </Rows>
      {labelInfo && <Note>{labelInfo}</Note>}
    </KeyboardScreen>
  )
}

const belowHeader = { top: 'skip' } as const
