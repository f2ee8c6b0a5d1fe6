import type { ReactNode } from 'react'
import type { Reminder } from '~/commons/reminder/types'
import { type FormFields, NavigateEditingField } from '~/component'
import { useChildKey, useChildz, useReminderz } from '~/component/model'
import { useScreenPager } from '~/kit/sheet'
import type { ReminderTypeItem } from '~/model/reminder/type'
import { freeBabies, getAllowedReminderTypeWithChildKeyz } from '../allowedKinds'
import { BeginEndEditor, BeginEndEditorScreen, type HoursTexts } from './BeginEndEditor'
import { ChoiceRow } from './ChoiceRow'
import { type Hours, invertBeginEnd } from './hours'
import { RecurringReminderTypeEditorScreen } from './RecurringReminderTypeEditorScreen'
import { ReminderSheet } from './ReminderSheet'
import { isCreateNav, type ReminderFormProps } from './withReminderForm'

export type RecurringForm = Pick<Reminder, 'childKey' | 'key' | 'nightBeginEnd' | 'type'>

interface Props<Form extends RecurringForm> {
  editor: ReminderFormProps<Form>
  fields: FormFields<Form>
  kind: ReminderTypeItem
  hours: HoursTexts & { label: string }
  night: Hours
  /** A row above the hours. */
  nameRow?: ReactNode
  /** The rows below them. */
  children: ReactNode
  footer?: ReactNode
  /** A kind that was chosen and left by the back key also takes over on the way back from the hours. */
  switchesAfterHours?: boolean
}

/** What the editors of recurring reminders begin with: the kind, the baby and the hours, and the pages for them. */
export function RecurringSheet<Form extends RecurringForm>(props: Props<Form>) {
  const { children, hours, nameRow, night, switchesAfterHours, ...sheet } = props
  const { editor, fields, kind } = sheet
  const { form, navigation } = editor
  const pager = useScreenPager()
  const reminderz = useReminderz().reminderz ?? {}
  const childz = useChildz().childz ?? []
  const allowed = getAllowedReminderTypeWithChildKeyz(reminderz, useChildKey().childKey, childz)
  const others = Object.values(reminderz).filter(({ key }) => key !== form.key)
  const babies = kind.isOneForAllChildren ? [] : freeBabies(kind, others, childz)
  const isNew = isCreateNav(editor)
  const change = (patch: RecurringForm) => editor.onChangeForm((before) => ({ ...before, ...patch }))

  const switchKind = () => {
    if (pager.screenPagerKey !== 'selectReminderType' && !switchesAfterHours) return
    const chosen = allowed.find(({ reminderType }) => reminderType !== kind && reminderType.key === form.type)
    // one action: the form's guard lets a screen go only later, and a step back would then hit the new one
    if (chosen) navigation.replace(chosen.reminderType.navTarget, { childKey: chosen.childKey })
  }
  const pages = {
    nightBeginEndDetail: () => (
      <BeginEndEditorScreen
        {...hours}
        editing={fields.editing}
        onChange={(day) => change({ nightBeginEnd: invertBeginEnd(day) })}
        onEditing={fields.onEditing}
        value={invertBeginEnd(night)}
      />
    ),
    selectReminderType: () => (
      <RecurringReminderTypeEditorScreen
        allowed={allowed.map(({ reminderType }) => reminderType)}
        current={kind}
        onChange={(type) => change({ type })}
        value={form.type}
      />
    ),
  }
  const open = (page: keyof typeof pages) => () => pager.onChangeScreenPagerKey(page)
  return (
    <ReminderSheet {...sheet} {...pager} onChangeScreen={switchKind} screenPages={pages} title="Recurring Reminder">
      <NavigateEditingField
        hideArrow={!isNew}
        label="Type"
        onPress={isNew ? open('selectReminderType') : undefined}
        tagClickEdit={fields.tag('editTypes')}
        value={kind.label}
      />
      {babies.length > 1 && (
        <ChoiceRow
          {...fields.field('childKey')}
          data={babies.map(({ key, name }) => ({ label: name, value: key }))}
          label="Child"
          onChange={(childKey) => change({ childKey })}
          value={form.childKey}
        />
      )}
      {nameRow}
      <BeginEndEditor
        label={hours.label}
        onPress={open('nightBeginEndDetail')}
        tagClickEdit={fields.tag('editHours')}
        value={invertBeginEnd(night)}
      />
      {children}
    </ReminderSheet>
  )
}
