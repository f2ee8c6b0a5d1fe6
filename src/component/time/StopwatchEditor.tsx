import { useState } from 'react'
import { wrapTagClick } from '~/client/tag'
import { withTimer } from '~/platform/ui'
import { TimerEditorBase, type TimerLookProps } from './TimerEditorBase'
import { fromParts, inMinutes, type StopwatchState, stopwatchElapsed, toParts } from './timer'

/** `isStart` or `isStop` is there after a press on the button. */
export interface StopwatchChange {
  beginDt: Date | null
  duration: number
  isStart?: true
  isStop?: true
}

export interface StopwatchEditorProps extends TimerLookProps, Partial<Omit<StopwatchState, 'nowDt'>> {
  onChange?: (change: StopwatchChange) => void
  tagClickStart?: string | null
  tagClickStop?: string | null
}

/** A duration to which every run adds. */
export const StopwatchEditor = withTimer(function StopwatchEditor({
  beginDt,
  duration,
  editableHours = true,
  maxDuration,
  onChange,
  tagClickStart,
  tagClickStop,
  timerNowDt,
  ...look
}: StopwatchEditorProps & { timerNowDt: Date }) {
  const [hasStarted, setHasStarted] = useState(false)
  const running = !!beginDt
  const shown = stopwatchElapsed({ beginDt, duration, editableHours, maxDuration, nowDt: timerNowDt })
  const handleStartStop = wrapTagClick(running ? tagClickStop : tagClickStart, () => {
    setHasStarted(true)
    onChange?.(
      running
        ? { beginDt: null, duration: shown, isStop: true }
        : { beginDt: timerNowDt, duration: shown, isStart: true },
    )
  })
  return (
    <TimerEditorBase
      {...look}
      hasStarted={hasStarted}
      onChange={(parts) => onChange?.({ beginDt: null, duration: fromParts(parts, { editableHours, maxDuration }) })}
      onStartStop={handleStartStop}
      running={running}
      value={toParts(look.completed ? inMinutes(shown) : shown, editableHours)}
    />
  )
})
