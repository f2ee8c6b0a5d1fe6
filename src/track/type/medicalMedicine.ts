import { amountOf } from '~/commons/fields'
import type { Track, TrackForm } from '~/commons/types'
import { temperature } from '~/commons/unit'
import { layers } from '~/static'
import type { Ui } from '~/ui/uiConfig'
import { formatAmount } from '../shared/amount'
import { countItemz, countNames, medicineNames } from '../shared/countByName'
import { Medical, medicineRows, toRows } from '../shared/medical'
import type { TrackTypeBase } from '../trackTypeBase'
import type { DetailItem, DetailOptions, DetailRecord, SummaryItem, TrackTypeSummary } from '../types'

/** How records from before medicines had names read. */
const NAMELESS = 'Medication'

export function toMedicalMedicineTrackTypeItem({ PerChild, TrackTypeItem }: TrackTypeBase) {
  return class MedicalMedicineTrackTypeItem extends Medical(PerChild(TrackTypeItem)) {
    override label = 'Medical'
    override labelConfig = 'Medical'
    override labelHistory = 'Medical'
    override labelOnboard = 'Medical'
    override readonly colorKey = 'cornflower'
    override readonly colorIconBg = 'cornflowerIcon'
    override readonly nav = '/activity/medical/medicine'
    override historyTimelineMinSmall = true
    override icons = layers('section/sectionicon_medicalmedicine')

    constructor() {
      super('MEDICAL.MEDICINE')
    }

    override getDetailItemz(track: TrackForm, ui: Ui): DetailItem[] | undefined {
      const medicines = medicineRows(track, ui).map(({ body, label }) => ({
        body,
        label: label === NAMELESS ? undefined : label,
      }))
      return toRows({ body: formatAmount(temperature, amountOf(track, 'temperature'), ui) }, ...medicines)
    }

    override toSectionDetail(track: Track, nowDt: Date, ui: Ui, options?: DetailOptions): DetailRecord {
      return { ...super.toSectionDetail(track, nowDt, ui, options), label: this.label }
    }

    override reduceSummary(summary: TrackTypeSummary = {}, track: Track): TrackTypeSummary {
      const names = medicineNames(track).filter((name) => name !== NAMELESS)
      if (names.length > 0) summary.medicalMedicineCountByName = countNames(summary.medicalMedicineCountByName, names)
      return summary
    }

    override extractSummaryItemz(summary: TrackTypeSummary | undefined, ui: Ui): SummaryItem[] {
      return countItemz(summary?.medicalMedicineCountByName, ui)
    }
  }
}
