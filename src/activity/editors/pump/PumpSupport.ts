import { unitNameOf } from '~/commons/fields'
import { blankForm, type EditorForm, keepRunningSession, type OpenEditor, type PartialSave } from '~/kit/editor'
import { loadTimerExtra, type TimerExtra, TimerSupport } from '~/kit/timer'
import type { LocalActivityConfig } from '~/model/userModel/localConfigz'
import { isEqual, isEqualOmit, isString } from '~/util/value'

export const pumpAmounts = ['breastLeftVolume', 'breastRightVolume', 'breastBothVolume'] as const
type PumpAmount = (typeof pumpAmounts)[number]

const unitFields = pumpAmounts.map((name) => unitNameOf(name))

export class PumpSupport extends TimerSupport {
  /** The end follows from the others when the entry is stored. */
  protected readonly timerFields = ['beginDt', 'endDt', 'breastLeftBeginDt', 'breastLeftDuration', 'stopped'] as const

  override createEmptyForm(): EditorForm {
    return blankForm({ beginDt: null, breastBoth: false, breastLeftBeginDt: null, breastLeftDuration: null })
  }

  override loadExtraData(fs: OpenEditor<EditorForm>): Promise<TimerExtra> {
    return loadTimerExtra(fs)
  }

  /** The mode and the unit used last; all amounts share one unit. */
  override applyLocalActivityConfig(form: EditorForm, config: LocalActivityConfig, extra: Partial<TimerExtra>) {
    const previous = extra.nextPrevTrack?.prevTrack
    const unitKey =
      config.PUMP_breastVolumeUnit ??
      previous?.breastLeftVolumeUnitKey ??
      previous?.breastRightVolumeUnitKey ??
      previous?.breastBothVolumeUnitKey
    if (typeof config.PUMP_breastBoth === 'boolean') form.breastBoth = config.PUMP_breastBoth
    if (isString(unitKey)) for (const name of unitFields) form[name] = unitKey
    return form
  }

  /** The mode goes along, unless that would drop stored amounts: they are only given up with Save. */
  override savePartialForm(form: EditorForm, prevForm: EditorForm, initialForm: EditorForm): EditorForm | null {
    const partial = super.savePartialForm(form, prevForm, initialForm)
    return partial && !dropsAmounts(form, initialForm) ? { ...partial, breastBoth: form.breastBoth } : partial
  }

  override afterSavePartial(saved: PartialSave<EditorForm>): Promise<void> {
    return keepRunningSession('pump', saved)
  }

  /** A mode or a unit without an amount is nothing to lose. */
  override hasChanges(form: EditorForm, initialForm: EditorForm): boolean {
    const isChanged = (name: PumpAmount) =>
      !isEqual(form[name], initialForm[name]) ||
      Boolean(form[name] && form[unitNameOf(name)] !== initialForm[unitNameOf(name)])
    return (
      !isEqualOmit(form, initialForm, 'breastBoth', 'endDt', pumpAmounts, unitFields) ||
      dropsAmounts(form, initialForm) ||
      pumpAmounts.some((name) => isShown(form, name) && isChanged(name))
    )
  }
}

const isShown = (form: EditorForm, name: PumpAmount) => Boolean(form.breastBoth) === (name === 'breastBothVolume')

/** Only the amounts of the chosen mode are stored. */
const dropsAmounts = (form: EditorForm, initialForm: EditorForm) =>
  pumpAmounts.some((name) => initialForm[name] && !isShown(form, name))
