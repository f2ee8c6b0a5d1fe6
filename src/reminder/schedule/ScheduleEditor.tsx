/*
 * Draws a day's plan as a column of rows from the morning to bedtime, in one of two forms. A fixed
 * schedule has a row for each time of day; otherwise each row holds the wake window that follows
 * it. The form belongs to the caller: the rows read times or windows out of it, and an edit goes
 * back as a function that makes the next form from the one before.
 */
import type { ReactNode } from 'react'
import { type FormFields, MultiImage } from '~/component'
import { View } from '~/platform/ui'
import type { LayeredName } from '~/static'
import type { ColorKey } from '~/ui/palette'
import { Body, ErrorText, Title } from '~/ui/text'
import { useUi } from '~/ui/uiConfig'
import { number, timePartial } from '~/util/format'
import type { Hours } from '../editor/hours'
import { layeredIcon } from '../layeredIcon'
import { DurationEditorInline, TimeEditorInline } from './inlineEditors'
import type { ScheduleKind } from './ScheduleSupport'
import { type ScheduleForm, timeField, timesOf, wakeWindowsOf, withTime, withWakeWindow } from './scheduleForm'

interface Props {
  fields: FormFields<ScheduleForm>
  form: ScheduleForm
  /**
   * The day is what lies between two nights, so it starts at night.end and closes at night.begin.
   */
  night: Hours
  /**
   * Gets a function and not a finished form, so that an edit can build on the form as it is by
   * then, not on the one this render saw.
   */
  onChangeForm(change: (form: ScheduleForm) => ScheduleForm): void
  schedule: ScheduleKind
}

/** The day from morning to night, with a field for each of its times or wake windows. */
export function ScheduleEditor({ fields, form, night, onChangeForm, schedule: { icon, kind, noun } }: Props) {
  const ui = useUi()
  const colorKey: ColorKey = kind.colorKey
  // Serves as a row of its own in a fixed schedule, and as the head of the first wake window
  // otherwise.
  const morning = { colorKey, icon: 'trend/trend_day', title: `Good morning at ${timePartial(night.end, ui)}` } as const
  const nth = (count: number) => `${noun} ${number(count, ui)}`

  const times = timesOf(form).map((time, index) => {
    // The index counts from 0 and the title from 1. The field name picks out the error for this
    // time, and also serves as the row's key and in the message's test id.
    const [name, title] = [timeField(index), `${nth(index + 1)} at`]
    const error = fields.errors[name]
    const field = (
      <TimeEditorInline
        error={Boolean(error)}
        fields={fields}
        index={index}
        label={title}
        onChange={(next) => onChangeForm((before) => withTime(before, index, next))}
        value={time}
      />
    )
    return (
      <ScheduleRow beside={field} colorKey={colorKey} icon={icon} key={name} title={title}>
        {error && (
          <ErrorText role="alert" style={{ textAlign: 'right' }} testID={`${name}!error`}>
            {error}
          </ErrorText>
        )}
      </ScheduleRow>
    )
  })
  const wakeWindows = wakeWindowsOf(form).map((window, index) => {
    // The first window begins on waking, so the numbers lag by one: windows 0, 1 and 2 stand under
    // "Good morning", "Nap 1" and "Nap 2".
    const head = index === 0 ? morning : { colorKey, icon, title: nth(index) }
    return (
      <ScheduleRow {...head} key={nth(index)}>
        <View style={line}>
          <DurationEditorInline
            fields={fields}
            index={index}
            label={index === 0 ? 'First wake window' : `Wake window after ${head.title}`}
            onChange={(next) => onChangeForm((before) => withWakeWindow(before, index, next))}
            value={window}
          />
          <Body style={{ flexShrink: 1 }}>wake window</Body>
        </View>
      </ScheduleRow>
    )
  })
  // While no type is chosen, this is false and the wake windows are the ones drawn.
  const isFixed = form.scheduleTypeKey === 'FIXED'
  return (
    <View style={{ backgroundColor: ui.color.whiteSurface, padding: 16 }} testID="schedule">
      {isFixed && <ScheduleRow {...morning} />}
      {isFixed ? times : wakeWindows}
      <ScheduleRow
        colorKey={colorKey}
        icon="trend/trend_night"
        isLast
        title={`Goodnight at ${timePartial(night.begin, ui)}`}
      />
    </View>
  )
}

interface RowProps {
  colorKey: ColorKey
  icon: LayeredName
  title: string
  isLast?: boolean
  /** In the line of the title. */
  beside?: ReactNode
  children?: ReactNode
}

/** A line leads from its icon down to the next row's. */
function ScheduleRow({ beside, children, colorKey, icon, isLast, title }: RowProps) {
  const ui = useUi()
  return (
    <View style={{ flexDirection: 'row', gap: 12 }}>
      <View style={{ alignItems: 'center' }}>
        <MultiImage imageProps={layeredIcon(icon, colorKey, ui)} style={{ height: 40, marginVertical: 3, width: 40 }} />
        {!isLast && <View style={{ backgroundColor: ui.color.grayWarm, flex: 1, width: 1 }} />}
      </View>
      <View style={{ flex: 1, gap: 2, paddingBottom: isLast ? 0 : 20 }}>
        <View style={[line, { justifyContent: 'space-between' }]}>
          <Title numberOfLines={1} style={{ flexShrink: 1 }}>
            {title}
          </Title>
          {beside}
        </View>
        {children}
      </View>
    </View>
  )
}

/**
 * The minimum height equals that of the picture with its margins, 40 + 2 × 3 = 46, which keeps the
 * title level with the icon. A field that doesn't fit beside a long title wraps below it.
 */
const line = {
  alignContent: 'center',
  alignItems: 'center',
  columnGap: 8,
  flexDirection: 'row',
  flexWrap: 'wrap',
  minHeight: 46,
} as const
