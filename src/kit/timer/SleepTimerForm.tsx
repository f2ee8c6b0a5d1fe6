import { useRef, useState } from 'react'
import { DatetimeEditor, type TimerChange, TimerEditor } from '~/component'
import { View } from '~/platform/ui'
import { Sep } from '~/ui/Sep'
import type { Style } from '~/ui/style'
import { isEqualDt } from '~/util/date'
import type { TimerFields } from './fields'
import { pickBegin, pickEnd, type SpanFields, type SpanKey, touch, untouched } from './span'

export interface SleepTimerFormProps extends TimerFields<SpanFields> {
  /** In milliseconds. */
  maxDuration?: number
  completed?: boolean
  /** Of the ground behind the rows. */
  style?: Style
}

/** The time of a sleep, as a timer that runs and as begin and end. `<SleepTimerForm {...editor} … />` */
export function SleepTimerForm({
  completed,
  editing,
  errors,
  form,
  maxDuration,
  merge,
  nowDt,
  onEditing,
  style,
  tagBase,
}: SleepTimerFormProps) {
  const [touched, setTouched] = useState(untouched)
  const { beginDt, endDt } = form
  // a picker may stand open for long, while the form changes under it
  const latest = useRef({ form, touched })
  latest.current = { form, touched }

  const field = (name: SpanKey) => ({
    editing: editing[name] === true,
    error: errors[name],
    onEditing(open: boolean) {
      if (open) setTouched((last) => touch(last, name))
      onEditing(name)(open)
    },
    testID: name,
  })
  const runOrType = ({ isStart, isStop, ...span }: TimerChange) => {
    merge({
      ...(!isEqualDt(span.beginDt, beginDt) && { beginDt: span.beginDt }),
      ...(!isEqualDt(span.endDt, endDt) && { endDt: span.endDt }),
    })
    setTouched((last) => touch(last, isStart || isStop ? 'beginDt' : 'duration'))
  }
  const pick = (name: SpanKey, toChange: typeof pickBegin) => (picked: Date) => {
    merge(toChange(latest.current.form, picked, latest.current.touched))
    setTouched((last) => touch(last, name))
  }
  return (
    <View style={style}>
      <TimerEditor
        {...field('duration')}
        beginDt={beginDt}
        completed={completed}
        endDt={endDt}
        label="Total Time"
        lastKey={touched.lastKey}
        maxDuration={maxDuration}
        maxFontSizeMultiplier={1.25}
        onChange={runOrType}
        style={{ paddingVertical: 16 }}
        tagClickEdit={`edit_timer_${tagBase}`}
        tagClickStart={`start_timer_${tagBase}`}
        tagClickStop={`stop_timer_${tagBase}`}
      />
      <Sep />
      <DatetimeEditor
        {...field('beginDt')}
        label="Start Time"
        nowDt={nowDt}
        onChange={pick('beginDt', pickBegin)}
        tagClickEdit={`beginDt_${tagBase}`}
        value={beginDt}
      />
      <Sep />
      <DatetimeEditor
        {...field('endDt')}
        label="End Time"
        notBefore={beginDt}
        nowDt={nowDt}
        onChange={pick('endDt', pickEnd)}
        tagClickEdit={`endDt_${tagBase}`}
        value={endDt}
      />
    </View>
  )
}
