import { amountOf } from '~/commons/fields'
import type { Track, TrackForm } from '~/commons/types'
import { temperature } from '~/commons/unit'
import { layers } from '~/static'
import type { Ui } from '~/ui/uiConfig'
import type { FormErrorMap } from '~/util/formError'
import { formatAmount } from '../shared/amount'
import { countItemz, countNames } from '../shared/countByName'
import { joinErrors, temperatureError } from '../shared/formErrors'
import { Medical, medicineRows, symptomRows, toRows } from '../shared/medical'
import type { TrackTypeBase } from '../trackTypeBase'
import type { DetailItem, SummaryItem, TrackTypeSummary } from '../types'

export function toParentMedicalTrackTypeItem({ PerChild, TrackTypeItem, WatchSupport }: TrackTypeBase) {
  return class ParentMedicalTrackTypeItem extends Medical(WatchSupport(PerChild(TrackTypeItem))) {
    override label = 'Health'
    override labelHistory = 'Health Entries'
    override readonly colorKey = 'lilac'
    override readonly colorIconBg = 'lilacIcon'
    override readonly nav = '/parent/activity/medical'
    override historyTimelineMinSmall = true
    override icons = layers('section/sectionicon_parentmedical')

    constructor() {
      super('PARENT_MEDICAL', { childTypeKey: 'PARENT' })
    }

    override formError(form: TrackForm, nowDt: Date): FormErrorMap | undefined {
      return joinErrors(super.formError(form, nowDt), { temperature: temperatureError(form.temperature) })
    }

    override getDetailItemz(track: TrackForm, ui: Ui): DetailItem[] | undefined {
      const body = formatAmount(temperature, amountOf(track, 'temperature'), ui)
      return toRows({ body }, ...symptomRows(track), ...medicineRows(track, ui))
    }

    override reduceSummary(summary: TrackTypeSummary = {}, track: Track): TrackTypeSummary {
      summary.parentMedicalMedicineCountByName = countNames(
        summary.parentMedicalMedicineCountByName,
        Object.keys(track.medicinez ?? {}),
      )
      return summary
    }

    override extractSummaryItemz(summary: TrackTypeSummary | undefined, ui: Ui): SummaryItem[] {
      return countItemz(summary?.parentMedicalMedicineCountByName, ui)
    }
  }
}
