import { amountOf } from '~/commons/fields'
import type { TrackForm } from '~/commons/types'
import { temperature } from '~/commons/unit'
import { layers } from '~/static'
import type { Ui } from '~/ui/uiConfig'
import { formatAmount } from '../shared/amount'
import { CountByName, medicineNames } from '../shared/countByName'
import { Medical, medicineRows, symptomRows, toRows } from '../shared/medical'
import type { TrackTypeBase } from '../trackTypeBase'
import type { DetailItem } from '../types'

export function toParentMedicalTrackTypeItem({ PerChild, TrackTypeItem, WatchSupport }: TrackTypeBase) {
  const Counted = CountByName(PerChild(TrackTypeItem), 'parentMedicalMedicineCountByName', medicineNames)
  return class ParentMedicalTrackTypeItem extends Medical(WatchSupport(Counted)) {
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

    override getDetailItemz(track: TrackForm, ui: Ui): DetailItem[] | undefined {
      const body = formatAmount(temperature, amountOf(track, 'temperature'), ui)
      return toRows({ body }, ...symptomRows(track), ...medicineRows(track, ui))
    }
  }
}
