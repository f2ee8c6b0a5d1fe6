import type { TrackForm } from '~/commons/types'
import { layers } from '~/static'
import type { FormErrorMap } from '~/util/formError'
import { joinErrors } from '../shared/formErrors'
import { photoError, type TrackTypeBase } from '../trackTypeBase'

export function toPregnancyAppointmentTrackTypeItem({ PerChild, TrackTypeItem, WatchSupport }: TrackTypeBase) {
  return class PregnancyAppointmentTrackTypeItem extends WatchSupport(PerChild(TrackTypeItem)) {
    override label = 'Appointment'
    override labelHistory = 'Appointment Entries'
    override readonly colorKey = 'softGreen'
    override readonly nav = '/pregnancy/appointment/edit'
    override historyTimelineMinSmall = true
    override icons = layers('section/sectionicon_parentmedical')

    constructor() {
      super('PREGNANCY_APPOINTMENT', { childTypeKey: 'PREGNANCY' })
    }

    /** Not the shared checks: an appointment may lie ahead. */
    override formError(form: TrackForm): FormErrorMap | undefined {
      const required = (value: unknown) => (value ? undefined : 'required')
      return joinErrors({ beginDt: required(form.beginDt), apptType: required(form.apptType) }, photoError(form))
    }
  }
}
