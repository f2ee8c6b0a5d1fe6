import type { Track } from '~/commons/types'
import { layers } from '~/static'
import type { Ui } from '~/ui/uiConfig'
import { date } from '~/util/format'
import { Vaccine } from '../enum/vaccine'
import type { TrackTypeBase } from '../trackTypeBase'
import type { DetailOptions, DetailRecord } from '../types'

export function toMedicalVaccineTrackTypeItem({ PerChild, TrackTypeItem }: TrackTypeBase) {
  return class MedicalVaccineTrackTypeItem extends PerChild(TrackTypeItem) {
    readonly Vaccine = Vaccine
    override label = 'Vaccine'
    override labelConfig = 'Vaccines'
    override labelHistory = 'Vaccines'
    override labelOnboard = 'Vaccines'
    override readonly colorKey = 'cornflower'
    override readonly colorIconBg = 'cornflowerIcon'
    override readonly nav = '/activity/medical/vaccine'
    override inHistory = false
    override inToday = false
    override icons = layers('section/sectionicon_medicalvaccine')

    constructor() {
      super('MEDICAL.VACCINE')
    }

    override toHistoryDetail(track: Track, nowDt: Date, ui: Ui, options?: DetailOptions): DetailRecord {
      return {
        ...this.toDetailBase(track, nowDt, ui, options),
        itemz:
          track.vaccinez && Object.keys(track.vaccinez).map((label) => ({ label, detail: Vaccine.byKey[label]?.desc })),
        label: track.note ? undefined : this.label,
        rowType: 'stacked',
      }
    }

    override toSectionDetail(track: Track, nowDt: Date, ui: Ui, options?: DetailOptions): DetailRecord {
      return {
        ...this.toDetailBase(track, nowDt, ui, options),
        detail: date(track.beginDt, nowDt, { ...ui, today: false, year: true }),
        label: this.label,
      }
    }
  }
}
