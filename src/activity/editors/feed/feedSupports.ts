import {
  blankForm,
  type EditorForm,
  EditorSupport,
  keepRunningSession,
  type OpenEditor,
  type PartialSave,
} from '~/kit/editor'
import { loadTimerExtra, type TimerExtra, TimerSupport } from '~/kit/timer'
import { hasAmountChanges } from '~/kit/unit'
import type { LocalActivityConfig } from '~/model/userModel/localConfigz'
import { isEqualDt } from '~/util/date'
import { applyBottleDefaults, type BottleExtra, bottleAmounts, loadBottleExtra } from './bottle'
import { sides } from './breast'

const untimed = {
  beginDt: null,
  breastBeginSide: null,
  breastEndSide: null,
  breastLeftBeginDt: null,
  breastLeftDuration: null,
  breastRightBeginDt: null,
  breastRightDuration: null,
  stopped: null,
} as const
const emptyBottle = { bottleTypeBreastMilk: false, bottleTypeFormula: false, formulaName: null }

abstract class SidesSupport<Extra extends TimerExtra> extends TimerSupport<Extra> {
  protected readonly timerFields = Object.keys(untimed) as (keyof typeof untimed)[]

  /**
   * Changing the side is a stop and a start. So is a new start time that takes the running side along: if it waited in an open sheet
   * while somebody else stops that side, closing the sheet would start it again.
   */
  protected override isTimerChange(form: EditorForm, prevForm: EditorForm): boolean {
    return sides.some(({ beginDtKey }) => !isEqualDt(form[beginDtKey], prevForm[beginDtKey]))
  }
}

export class FeedBreastSupport extends SidesSupport<TimerExtra> {
  override createEmptyForm(): EditorForm {
    return blankForm(untimed)
  }
  override loadExtraData(fs: OpenEditor<EditorForm>): Promise<TimerExtra> {
    return loadTimerExtra(fs)
  }
  override afterSavePartial(saved: PartialSave<EditorForm>): Promise<void> {
    return keepRunningSession('breastfeed', saved)
  }
}

export class FeedBottleSupport extends EditorSupport<EditorForm, BottleExtra> {
  override createEmptyForm(): EditorForm {
    return blankForm(emptyBottle)
  }
  override loadExtraData(fs: OpenEditor<EditorForm>): Promise<BottleExtra> {
    return loadBottleExtra(fs)
  }
  override applyLocalActivityConfig(form: EditorForm, config: LocalActivityConfig, extra: Partial<BottleExtra>) {
    return applyBottleDefaults(form, 'FEED.BOTTLE', config, extra)
  }
  override hasChanges(form: EditorForm, initialForm: EditorForm): boolean {
    return hasAmountChanges(form, initialForm, bottleAmounts)
  }
}

export type ComboExtra = TimerExtra & BottleExtra

export class FeedComboSupport extends SidesSupport<ComboExtra> {
  override createEmptyForm(): EditorForm {
    return blankForm({ ...untimed, ...emptyBottle, comboType: 'breastfeed' })
  }
  override async loadExtraData(fs: OpenEditor<EditorForm>): Promise<ComboExtra> {
    const [timer, bottle] = await Promise.all([loadTimerExtra(fs), loadBottleExtra(fs)])
    return { ...timer, ...bottle }
  }
  override applyLocalActivityConfig(form: EditorForm, config: LocalActivityConfig, extra: Partial<ComboExtra>) {
    return applyBottleDefaults(form, 'FEED.COMBO', config, extra)
  }
}
