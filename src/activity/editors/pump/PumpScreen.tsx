import { volume } from '~/commons/unit'
import { FixedRow } from '~/component'
import { NoteEditor } from '~/kit/detail'
import { type EditorForm, type EditorProps, EditorSheet, toTrackForm, withEditorScreen } from '~/kit/editor'
import { isCompleted, PumpTimerForm, type TimerExtra } from '~/kit/timer'
import { AmountEditor } from '~/kit/unit'
import { TrackType } from '~/track'
import { formatAmount } from '~/track/shared/amount'
import { useUi } from '~/ui/uiConfig'
import { char } from '~/util/char'
import { ModeRow } from '../ModeRow'
import { PumpSupport, pumpAmounts } from './PumpSupport'

export const PumpScreen = withEditorScreen(Pump, 'PUMP', new PumpSupport())

function Pump(editor: EditorProps<EditorForm, TimerExtra>) {
  const { extraData, field, form, onChange_localActivityConfig, pick, tag } = editor
  const ui = useUi()
  const total = TrackType.byKey.PUMP.totalVolume(toTrackForm(form))
  const chooseMode = (breastBoth: boolean) => {
    void onChange_localActivityConfig({ PUMP_breastBoth: breastBoth })
    pick('breastBoth', { breastBoth })
  }
  const amount = {
    defaultUnitKey: form.breastLeftVolumeUnitKey ?? form.breastRightVolumeUnitKey ?? form.breastBothVolumeUnitKey,
    digits,
    editor,
    sameUnit: pumpAmounts,
    unitConfigName: 'breastVolume',
    unitType: volume,
  }
  return (
    <EditorSheet editor={editor}>
      <ModeRow
        accessibilityLabel="Amounts"
        data={modes}
        onChange={chooseMode}
        testID="breastBoth"
        value={form.breastBoth === true}
      />
      <PumpTimerForm {...editor} completed={isCompleted(extraData)} />
      {form.breastBoth && (
        <AmountEditor {...amount} label="Total Amount" name="breastBothVolume" tagClickEdit={tag('volumeBoth')} />
      )}
      {!form.breastBoth && (
        <>
          <AmountEditor {...amount} label="Left Side Amount" name="breastLeftVolume" tagClickEdit={tag('volumeLeft')} />
          <AmountEditor
            {...amount}
            label="Right Side Amount"
            name="breastRightVolume"
            tagClickEdit={tag('volumeRight')}
          />
          <FixedRow
            label="Total"
            style={{ backgroundColor: ui.color.whiteSurface }}
            testID="total"
            value={total ? formatAmount(volume, total, ui) : '0'}
          />
        </>
      )}
      <NoteEditor {...field('note')} label="Notes" />
    </EditorSheet>
  )
}

const digits = { maxFrac: 2, maxWhol: 4 }
const modes = [
  { label: `Left${char.nnbsp}/${char.nnbsp}Right`, value: false },
  { label: 'Total', value: true },
]
