/*
 * Adds amounts with units to the pregnancy's editor support: the entry before is loaded along with
 * the due date, and then serves as a source for the units of a form.
 */
import { type EditorForm, loadNeighbours, type OpenEditor } from '~/kit/editor'
import { applyLastUnits, hasAmountChanges } from '~/kit/unit'
import type { LocalActivityConfig } from '~/model/userModel/localConfigz'
import { PregnancyEditorSupport, type PregnancyExtra } from './PregnancyEditorSupport'

/** Blood pressure has only one unit. */
const withChoice = ['weight', 'temperature', 'glucose'] as const
/**
 * Feeds both the empty form and hasChanges, so a new measure belongs here.
 */
const measures = [...withChoice, 'systolic', 'diastolic'] as const

export class PregnancyHealthSupport extends PregnancyEditorSupport {
  constructor() {
    super(Object.fromEntries(measures.map((name) => [name, null])))
  }

  override async loadExtraData(fs: OpenEditor<EditorForm>): Promise<PregnancyExtra> {
    // Both loads run at once, and a failure of either rejects the whole.
    const [pregnancy, { prevTrack }] = await Promise.all([super.loadExtraData(fs), loadNeighbours(fs)])
    // The inherited formError still needs the due date.
    return { ...pregnancy, prevTrack }
  }

  override applyLocalActivityConfig(form: EditorForm, config: LocalActivityConfig, { prevTrack }: PregnancyExtra) {
    return applyLastUnits(form, 'PREGNANCY_HEALTH', withChoice, config, prevTrack)
  }

  override hasChanges(form: EditorForm, initialForm: EditorForm): boolean {
    return hasAmountChanges(form, initialForm, measures)
  }
}
