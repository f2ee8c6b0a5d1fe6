import { amountOf } from '~/commons/fields'
import type { TrackForm } from '~/commons/types'
import { glucose, mass, pressure, temperature } from '~/commons/unit'
import { layers } from '~/static'
import type { Ui } from '~/ui/uiConfig'
import type { FormErrorMap } from '~/util/formError'
import { formatAmount } from '../shared/amount'
import { joinErrors, rangeError } from '../shared/formErrors'
import { Medical, rowsLine, toRows } from '../shared/medical'
import type { TrackTypeBase } from '../trackTypeBase'
import type { DetailItem } from '../types'

export function toPregnancyHealthTrackTypeItem({ PerChild, TrackTypeItem, WatchSupport }: TrackTypeBase) {
  return class PregnancyHealthTrackTypeItem extends Medical(WatchSupport(PerChild(TrackTypeItem))) {
    override label = 'Vitals'
    override labelHistory = 'Vitals Entries'
    override readonly colorKey = 'lilacIcon'
    override readonly nav = '/pregnancy/activity/health'
    override icons = layers('section/sectionicon_parentmedical')

    constructor() {
      super('PREGNANCY_HEALTH', { childTypeKey: 'PREGNANCY' })
    }

    override formError(form: TrackForm, nowDt: Date): FormErrorMap | undefined {
      const tooLarge = (['weight', 'glucose', 'systolic', 'diastolic'] as const).map((name) => [
        name,
        rangeError(form[name], 0, '999.999'),
      ])
      return joinErrors(super.formError(form, nowDt), Object.fromEntries(tooLarge))
    }

    /** The note comes last, since the week log shows these rows and nothing else. */
    override getDetailItemz(track: TrackForm, ui: Ui): DetailItem[] | undefined {
      const rows: DetailItem[] = [
        { label: 'Weight', body: formatAmount(mass, amountOf(track, 'weight'), ui) },
        { label: 'Temperature', body: formatAmount(temperature, amountOf(track, 'temperature'), ui) },
        { label: 'Glucose', body: formatAmount(glucose, amountOf(track, 'glucose'), ui) },
        { label: 'Blood Pressure', body: bloodPressure(track) },
      ]
      return toRows(...rows.filter(({ body }) => body), { label: track.note })
    }

    override getMedicalNote(track: TrackForm, ui: Ui): string | undefined {
      return rowsLine(this.getDetailItemz(track, ui)) || undefined
    }
  }
}

/** "120/80 mm Hg" */
function bloodPressure({ diastolic, systolic, systolicUnitKey }: TrackForm): string | undefined {
  return (
    systolic && diastolic && `${systolic}/${diastolic} ${pressure.byKey[systolicUnitKey ?? '']?.label ?? ''}`.trimEnd()
  )
}
