/*
 * Shows editors for dates, times of day, durations, timers and stopwatches. Simple ones live
 * wholly in useFields. The running timers keep what they report in separate state, as one change
 * carries several values at once.
 */
import { useState } from 'react'
import {
  DateEditor,
  DatetimeEditor,
  DurationEditor,
  type StopwatchChange,
  StopwatchEditor,
  type TimerChange,
  TimerEditor,
} from '~/component'
import { View } from '~/platform/ui'
import { HOUR, MINUTE } from '~/util/date'
import { Group } from './Group'
import { useFields } from './useFields'

export function TimeGallery() {
  // 'pause' starts at two hours; its editor is capped at 24 hours less a minute, which is 23:59.
  const { field } = useFields({ pause: 2 * HOUR })
  // Spread after the field props, so its values win, and onChange is replaced to store the whole
  // change here. Empty at first, which leaves the timer unstarted.
  const [span, setSpan] = useState<Partial<TimerChange>>({})
  // The left side starts with three minutes on it and the right side with nothing, so both looks
  // are seen together.
  const [left, setLeft] = useState<Partial<StopwatchChange>>({ duration: 3 * MINUTE })
  const [right, setRight] = useState<Partial<StopwatchChange>>({})
  const half = { flex: 1, paddingVertical: 16 } as const
  // Months count from 0, so new Date(2025, 2, 5, 15, 5) is 5 March, 15:05. The completed timer at
  // the end runs from 13:00 to 15:05, a span of 2 hours 5 minutes.
  return (
    <Group rows title="Times">
      <DatetimeEditor {...field('start', 'Start Time')} />
      <DatetimeEditor
        {...field('end', 'End Time')}
        defaultValue={new Date(2025, 2, 5, 15, 5)}
        error="Cannot be in the future"
      />
      <DatetimeEditor {...field('wake', 'Wake up')} mode="time" />
      <DateEditor {...field('birth', 'Birth Date')} />
      <DurationEditor {...field('pause', 'Time between reminders')} maximumValue={24 * HOUR - MINUTE} />
      <DurationEditor {...field('total', 'Total Time')} defaultValue={15 * MINUTE} />
      <TimerEditor {...field('sleep', 'Total Time')} {...span} onChange={setSpan} style={{ paddingVertical: 16 }} />
      <View style={{ flexDirection: 'row' }}>
        <StopwatchEditor
          {...field('left', 'Left')}
          {...left}
          editableHours={false}
          info="Last side"
          onChange={setLeft}
          style={half}
        />
        <StopwatchEditor
          {...field('right', 'Right')}
          {...right}
          editableHours={false}
          infoSpace
          onChange={setRight}
          style={half}
        />
      </View>
      <TimerEditor
        beginDt={new Date(2025, 2, 5, 13)}
        completed
        endDt={new Date(2025, 2, 5, 15, 5)}
        error="Over time limit"
        label="Complete"
        style={{ paddingVertical: 16 }}
      />
    </Group>
  )
}
