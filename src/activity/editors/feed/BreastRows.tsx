import { DatetimeEditor, StopwatchEditor } from '~/component'
import { useNextPrevTrack } from '~/component/model'
import { type EditorForm, type EditorProps, toTrackForm } from '~/kit/editor'
import { RowGroup } from '~/kit/sheet'
import { isCompleted, type TimerExtra, TotalTimeRow } from '~/kit/timer'
import { View } from '~/platform/ui'
import { useUi } from '~/ui/uiConfig'
import { now } from '~/util/clock'
import { breastType, computeBeginDtUpdate, computeStopwatchSideUpdate, sides } from './breast'

type Props = { editor: EditorProps<EditorForm, TimerExtra> }

/** A stopwatch for each side, when the feed began, and how long it has lasted. */
export function BreastRows({ editor }: Props) {
  const { field, form, onChangeForm } = editor
  return (
    <RowGroup>
      <Stopwatches editor={editor} />
      <DatetimeEditor
        {...field('beginDt')}
        label="Start Time"
        onChange={(picked) => onChangeForm((latest) => ({ ...latest, ...computeBeginDtUpdate(latest, picked) }))}
        tagClickEdit="beginDt_feedBreast"
      />
      <TotalTimeRow totalAt={(nowDt) => breastType.totalDuration(toTrackForm(form), nowDt)} />
    </RowGroup>
  )
}

function Stopwatches({ editor }: Props) {
  const { editing, errors, extraData, form, merge, onEditing } = editor
  const { color } = useUi()
  // another caregiver's feed may arrive while the sheet is open, and the baby would get the same side again
  const neighbours = useNextPrevTrack(editor).nextPrevTrack ?? extraData?.nextPrevTrack
  const lastSideKey =
    breastType.breastEndSide(toTrackForm(form)) ?? breastType.breastEndSide(neighbours?.prevTrack ?? undefined)
  return (
    <View style={{ backgroundColor: color.whiteSurface, flexDirection: 'row', paddingHorizontal: 4 }}>
      {sides.map((side) => (
        <StopwatchEditor
          key={side.key}
          beginDt={form[side.beginDtKey]}
          completed={isCompleted(extraData)}
          duration={form[side.durationKey]}
          editableHours={false}
          editing={editing[side.durationKey] === true}
          error={errors[side.durationKey]}
          info={side.key === lastSideKey ? 'last side' : undefined}
          // also at the first feed: the buttons would slip from under the thumb that has just started a side
          infoSpace
          label={side.label}
          labelStart={`Start ${side.label}`}
          labelStop={`Stop ${side.label}`}
          maxDuration={breastType.maxDuration}
          maxFontSizeMultiplier={1.25}
          onChange={(change) => merge(computeStopwatchSideUpdate({ change, form, nowDt: now(), side }))}
          onEditing={onEditing(side.durationKey)}
          style={stopwatch}
          tagClickEdit="edit_timer_feedBreast"
          tagClickStart="start_timer_feedBreast"
          tagClickStop="stop_timer_feedBreast"
          testID={side.durationKey}
        />
      ))}
    </View>
  )
}

// "98M 59S" and the pencil fit into half of the narrowest phone
const stopwatch = { flex: 1, fontSize: 36, minWidth: 0, paddingVertical: 20 }
