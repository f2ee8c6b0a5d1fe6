import type { Track, TrackForm } from '~/commons/types'
import { image, layers } from '~/static'
import type { Ui } from '~/ui/uiConfig'
import { CountByName, medicineNames } from '../shared/countByName'
import { Medical, medicineRows, rowsLine, toRows } from '../shared/medical'
import type { TrackTypeBase } from '../trackTypeBase'
import type { DetailItem, TrackTypeSummary } from '../types'

export function toPregnancyMedicinesTrackTypeItem({ PerChild, TrackTypeItem, WatchSupport }: TrackTypeBase) {
  const Counted = CountByName(PerChild(TrackTypeItem), 'parentMedicalMedicineCountByName', medicineNames)
  return class PregnancyMedicinesTrackTypeItem extends Medical(WatchSupport(Counted)) {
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

    override reduceSummary(summary: TrackTypeSummary = {}, track: Track, nowDt: Date): TrackTypeSummary | undefined {
      if (medicineNames(track).length > 0)
        summary.parentMedicalMedicineCount = (summary.parentMedicalMedicineCount ?? 0) + 1
      return super.reduceSummary(summary, track, nowDt)
    }
  }
}
