import { useState } from 'react'
import { DatetimeEditor, DurationEditor, LabeledRow, StopwatchEditor } from '~/component'
import { View, withTimer } from '~/platform/ui'
import { Sep } from '~/ui/Sep'
import { Body } from '~/ui/text'
import { useUi } from '~/ui/uiConfig'
import { now } from '~/util/clock'
import { duration } from '~/util/format'
import type { TimerFields } from './fields'
import { elapsedSinceBegin, type PumpForm, pumpDuration, pumpType, runPump } from './pump'

export interface PumpTimerFormProps extends TimerFields<PumpForm> {
  completed?: boolean
}

/** The time of pumping: a stopwatch with pauses, its begin, and a total that can also be picked. */
export function PumpTimerForm({
  completed,
  editing,
  errors,
  form,
  merge,
  nowDt = now(),
  onEditing,
  tagBase,
}: PumpTimerFormProps) {
  const { beginDt, breastLeftBeginDt, breastLeftDuration } = form
  // two controls for one field: only the one that was opened is open
  const [picking, setPicking] = useState(false)
  const isOpen = editing.breastLeftDuration === true
  const open = (byPicker: boolean) => (on: boolean) => {
    if (on) setPicking(byPicker)
    onEditing('breastLeftDuration')(on)
  }
  return (
    <>
      <StopwatchEditor
        accessibilityLabel="Timer"
        beginDt={breastLeftBeginDt}
        completed={completed}
        duration={breastLeftDuration}
        editing={isOpen && !picking}
        error={errors.breastLeftDuration}
        maxDuration={pumpType.maxDuration}
        maxFontSizeMultiplier={1.25}
        onChange={(change) => merge(runPump(form, change, now()))}
        onEditing={open(false)}
        style={{ paddingVertical: 16 }}
        tagClickEdit="edit_timer_pump"
        tagClickStart="start_timer_pump"
        tagClickStop="stop_timer_pump"
        testID="breastLeftDuration"
      />
      <Sep />
      <DatetimeEditor
        editing={editing.beginDt === true}
        error={errors.beginDt}
        label="Start Time"
        nowDt={nowDt}
        onChange={(picked) => merge({ beginDt: picked })}
        onEditing={onEditing('beginDt')}
        tagClickEdit={`beginDt_${tagBase}`}
        testID="beginDt"
        value={beginDt}
      />
      <Sep />
      {breastLeftBeginDt ? (
        <RunningTotal form={form} />
      ) : (
        <DurationEditor
          defaultValue={elapsedSinceBegin(form, nowDt)}
          editing={isOpen && picking}
          label="Total Time"
          onChange={(picked) => merge({ beginDt: beginDt ?? now(), breastLeftDuration: picked })}
          onEditing={open(true)}
          tagClickEdit="breastLeftDuration_pump"
          testID="totalDuration"
          value={breastLeftDuration ? pumpDuration(form) : null}
        />
      )}
    </>
  )
}

const RunningTotal = withTimer(({ form, timerNowDt }: { form: PumpForm; timerNowDt: Date }) => {
  const { color } = useUi()
  return (
    <View style={{ backgroundColor: color.whiteSurface }} testID="totalDuration">
      <LabeledRow label="Total Time">
        <Body>{duration(pumpDuration(form, timerNowDt))}</Body>
      </LabeledRow>
    </View>
  )
})
