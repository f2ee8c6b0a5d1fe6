import type { Track, TrackForm } from '~/commons/types'
import { image, layers } from '~/static'
import type { Ui } from '~/ui/uiConfig'
import { countItemz, countNames } from '../shared/countByName'
import { Medical, medicineRows, rowsLine, toRows } from '../shared/medical'
import type { TrackTypeBase } from '../trackTypeBase'
import type { DetailItem, SummaryItem, TrackTypeSummary } from '../types'

export function toPregnancyMedicinesTrackTypeItem({ PerChild, TrackTypeItem, WatchSupport }: TrackTypeBase) {
  return class PregnancyMedicinesTrackTypeItem extends Medical(WatchSupport(PerChild(TrackTypeItem))) {
    override label = 'Medication'
    override labelHistory = 'Medication Entries'
    override readonly colorKey = 'cornflower'
    override readonly nav = '/pregnancy/activity/medication'
    override icons = {
      ...layers('section/sectionicon_pregnancymedicines'),
      baseIcon: image('section/sectionicon_pregnancymedicinesbg'),
    }

    constructor() {
      super('PREGNANCY_MEDICINES', { childTypeKey: 'PREGNANCY' })
    }

    /** The note comes last, since the week log shows these rows and nothing else. */
    override getDetailItemz(track: TrackForm, ui: Ui): DetailItem[] | undefined {
      return toRows(...medicineRows(track, ui), { label: track.note })
    }

    override getMedicalNote(track: TrackForm, ui: Ui): string | undefined {
      return rowsLine(this.getDetailItemz(track, ui)) || undefined
    }

    override reduceSummary(summary: TrackTypeSummary = {}, track: Track): TrackTypeSummary {
      const names = Object.keys(track.medicinez ?? {})
      if (names.length > 0) summary.parentMedicalMedicineCount = (summary.parentMedicalMedicineCount ?? 0) + 1
      summary.parentMedicalMedicineCountByName = countNames(summary.parentMedicalMedicineCountByName, names)
      return summary
    }

    override extractSummaryItemz(summary: TrackTypeSummary | undefined, ui: Ui): SummaryItem[] {
      return countItemz(summary?.parentMedicalMedicineCountByName, ui)
    }
  }
}
