/** Records that list what was taken, measured or felt, each with a dose, a value or a note. */

import type { Track, TrackForm } from '~/commons/types'
import { dose } from '~/commons/unit'
import type { Ui } from '~/ui/uiConfig'
import { datetime, datetimeTime } from '~/util/format'
import type { FormErrorMap } from '~/util/formError'
import type { TrackTypeBase } from '../trackTypeBase'
import type { DetailItem, DetailOptions, DetailRecord } from '../types'
import { formatAmount } from './amount'
import { sortedEntries } from './countByName'
import { joinErrors, temperatureError } from './formErrors'
import { joinComma, joinLine } from './text'

export function Medical(Base: TrackTypeBase['TrackTypeItem']) {
  abstract class MedicalItem extends Base {
    abstract override getDetailItemz(track: TrackForm, ui: Ui): DetailItem[] | undefined

    override formError(form: TrackForm, nowDt: Date): FormErrorMap | undefined {
      return joinErrors(super.formError(form, nowDt), { temperature: temperatureError(form.temperature) })
    }

    /** All of the record in one line. */
    override getMedicalNote(track: TrackForm, ui: Ui): string | undefined {
      return joinLine(rowsLine(this.getDetailItemz(track, ui)), track.note) || undefined
    }

    override toDetail(track: Track, nowDt: Date, ui: Ui, options?: DetailOptions): DetailRecord {
      return { ...super.toDetail(track, nowDt, ui, options), detailItemz: this.getDetailItemz(track, ui) }
    }

    override toHistoryDetail(track: Track, nowDt: Date, ui: Ui, options: DetailOptions = {}): DetailRecord {
      return {
        ...this.toDetail(track, nowDt, ui, options),
        getImageProps: undefined,
        label: (options.fmtTimeFn ?? datetimeTime)(track.beginDt, nowDt, { ...ui, ...options }),
      }
    }

    override toSectionDetail(track: Track, nowDt: Date, ui: Ui, options?: DetailOptions): DetailRecord {
      return {
        ...this.toDetailBase(track, nowDt, ui, options),
        detail: datetime(track.beginDt, nowDt, { ...ui, hideTimeBeforeWeek: true, now: false }),
        detailItemz: undefined,
        extra: this.getMedicalNote(track, ui),
        label: undefined,
      }
    }
  }
  return MedicalItem
}

/** Rows with something to show, or nothing. */
export function toRows(...rows: readonly DetailItem[]): DetailItem[] | undefined {
  const filled = rows.filter(({ body, label }) => body || label)
  return filled.length > 0 ? filled : undefined
}

/** "38.5 °C • Advil, 200 mg" */
export const rowsLine = (rows: readonly DetailItem[] | undefined): string =>
  joinLine(...(rows ?? []).map(({ body, label }) => joinComma(label, body)))

export const medicineRows = (track: TrackForm, ui: Ui): DetailItem[] =>
  sortedEntries(track.medicinez).map(([label, medicine]) => ({
    label,
    body: formatAmount(dose, [medicine?.dose, medicine?.doseUnitKey], ui),
  }))

export const symptomRows = (track: TrackForm): DetailItem[] =>
  sortedEntries(track.symptomz).map(([label, symptom]) => ({ label, body: symptom?.note || undefined }))
