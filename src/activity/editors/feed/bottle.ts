/** The rules of what a bottle held, for a bottle feed and for a combined one. */
import { volume } from '~/commons/unit'
import type { EditorForm, OpenEditor } from '~/kit/editor'
import { applyLastUnits } from '~/kit/unit'
import type { RecentFeedBottleVolumez } from '~/model/familyModel/read/recent'
import { FamilyUserConfigKeyz } from '~/model/userConfigTrack'
import type { LocalActivityConfig } from '~/model/userModel/localConfigz'
import { convertAmount } from '~/track/shared/amount'
import type { Ui } from '~/ui/uiConfig'
import { wait } from '~/util/async'
import { Decimal } from '~/util/decimal'

export interface BottleExtra {
  enableBreastMilk: boolean
  enableFormula: boolean
  /** The brand that this baby got last: a sibling's may be another. */
  prevFormulaName: string | null
  recentFeedBottleVolumez: RecentFeedBottleVolumez
}

/** The first is for a bottle of which nobody says what it held. */
export const bottleAmounts = ['bottleVolume', 'bottleBreastMilkVolume', 'bottleFormulaVolume'] as const
export type BottleAmount = (typeof bottleAmounts)[number]

export const breastMilk = { flag: 'bottleTypeBreastMilk', amount: 'bottleBreastMilkVolume' } as const
export const formula = { flag: 'bottleTypeFormula', amount: 'bottleFormulaVolume' } as const
export type BottleType = typeof breastMilk | typeof formula

const SETTINGS_MILLIS = 500

export async function loadBottleExtra({ cm, fm }: OpenEditor<EditorForm>): Promise<BottleExtra> {
  const [config, prevFormulaName, recentFeedBottleVolumez] = await Promise.all([
    // offline, settings that this device has not read lately never come: a feed then goes by their last copy
    Promise.race([
      fm.familyUserConfig().get(),
      wait(SETTINGS_MILLIS).then(() => fm.familyUserConfig_background().get()),
    ]),
    cm.lastFormulaName().get(),
    cm.recentFeedBottleVolumez().get(),
  ])
  const options = FamilyUserConfigKeyz.from(config, { key: cm.childKey })
  return {
    enableBreastMilk: options.FEED_BOTTLE_bottleTypeBreastMilk ?? true,
    enableFormula: options.FEED_BOTTLE_bottleTypeFormula ?? true,
    prevFormulaName,
    recentFeedBottleVolumez,
  }
}

/** Fills in the units used last, and for a new entry also the brand and the only type that the baby gets. */
export function applyBottleDefaults(
  form: EditorForm,
  trackTypeKey: 'FEED.BOTTLE' | 'FEED.COMBO',
  config: LocalActivityConfig,
  { enableBreastMilk = true, enableFormula = true, prevFormulaName, recentFeedBottleVolumez }: Partial<BottleExtra>,
): EditorForm {
  applyLastUnits(form, trackTypeKey, bottleAmounts, config, recentFeedBottleVolumez)
  // asked for what a stored entry lacks: it gets no brand that nobody entered, and no type that would hide its amount
  if (!form.trackTypeKey) return form
  form.formulaName ??= prevFormulaName
  if (enableFormula) form.bottleTypeFormula = !enableBreastMilk && Boolean(form.formulaName)
  else form.bottleTypeBreastMilk = enableBreastMilk
  return form
}

/** The unit in which an amount is shown and typed. */
export function unitKeyOf(form: EditorForm, name: BottleAmount): string {
  const ofParts =
    form.trackTypeKey === 'FEED.COMBO' ? null : (form.bottleBreastMilkVolumeUnitKey ?? form.bottleFormulaVolumeUnitKey)
  return form[`${name}UnitKey`] ?? form.bottleVolumeUnitKey ?? ofParts ?? volume.base.key
}

/** The choice shows when there is one, and for an entry of a type that the baby no longer gets. */
export const hasTypeToggles = (
  initialForm: EditorForm,
  { enableBreastMilk = true, enableFormula = true }: Partial<BottleExtra>,
): boolean =>
  Boolean(
    (enableBreastMilk && enableFormula) ||
      (!enableBreastMilk && initialForm.bottleTypeBreastMilk) ||
      (!enableFormula && initialForm.bottleTypeFormula),
  )

/**
 * The amount moves to where it still shows: to the type that is left, or to the bottle itself. A copy left behind would count
 * twice once its type comes back. Beside an amount of the other type, it stays and waits for its own.
 */
export function switchType(form: EditorForm, type: BottleType, on: boolean): EditorForm {
  const other = type === formula ? breastMilk : formula
  const flag = { [type.flag]: on }
  const move = (from: BottleAmount, to: BottleAmount): EditorForm =>
    form[from] ? { ...flag, [from]: null, [to]: form[from], [`${to}UnitKey`]: unitKeyOf(form, from) } : flag
  if (!form[other.flag]) return on ? move('bottleVolume', type.amount) : move(type.amount, 'bottleVolume')
  return on || form[other.amount] ? flag : move(type.amount, other.amount)
}

/** For a baby that gets no breast milk, the brand is what switches formula on and off. Another brand leaves the amount alone. */
export function pickFormula(form: EditorForm, formulaName: string | null, enableBreastMilk = true): EditorForm {
  const on = formulaName !== null
  const switches = !enableBreastMilk && on !== Boolean(form.bottleTypeFormula)
  return { ...(switches && switchType(form, formula, on)), formulaName }
}

/** Breast milk and formula together, in each unit that one of them was typed in. */
export function totalTexts(form: EditorForm, ui?: Ui): string[] {
  const parts = [breastMilk, formula].flatMap(({ amount }) =>
    form[amount] ? [[form[amount], unitKeyOf(form, amount)] as const] : [],
  )
  const texts = volume.all
    .filter((unit) => parts.some(([, unitKey]) => unitKey === unit.key))
    .map((unit) => {
      const sum = parts.reduce((total, part) => total.plus(convertAmount(volume, part, unit.key) ?? 0), Decimal(0))
      return unit.format(sum.round(unit.roundDp(...parts.map(([value]) => value))), ui)
    })
  return texts.length > 0 ? texts : ['0']
}
