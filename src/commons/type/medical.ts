import { isSet, util } from '../codec'
import { compat } from '../compat'
import { all, type Fields, field, numExpAmount, recordType } from '../fields'
import type { Dose, TrackDbObj } from '../types'

const medicinezCodec = util.map(util.mapValueDose)

/** Old records hold one medicine in fields of its own; a record with exactly one still carries them for older apps. */
const medicinez: Fields = {
  fromDbObj: (dbObj) => ({ medicinez: medicinezCodec.fromDbObj(oldMedicine(dbObj) ?? dbObj.medicinez) }),
  toDbObj(track) {
    const given = Object.entries(track.medicinez ?? {}).filter((entry): entry is [string, Dose] => isSet(entry[1]))
    const [only] = given.length === 1 ? given : []
    return { ...(only && toOldMedicine(...only)), medicinez: medicinezCodec.toDbObj(track.medicinez) }
  },
}

/** Older apps list a temperature without medicine as a kind of its own. */
const type: Fields = {
  fromDbObj: () => ({}),
  toDbObj: ({ medicinez, temperature }) => ({
    type: temperature && !Object.values(medicinez ?? {}).some(isSet) ? 'MEDICAL.TEMPERATURE' : 'MEDICAL.MEDICINE',
  }),
}

export const toMedicalMedicineTrackTypeItem = recordType(
  'MEDICAL.MEDICINE',
  all(medicinez, numExpAmount('temperature'), type),
)

const vaccine2z = field('vaccinez', util.map(util.mapValueVaccine), 'vaccine2z')

export const toMedicalVaccineTrackTypeItem = recordType('MEDICAL.VACCINE', {
  fromDbObj(dbObj) {
    const current = vaccine2z.fromDbObj(dbObj)
    return current.vaccinez ? current : { vaccinez: compat.vaccinez.fromDbObj(dbObj)?.vaccinez }
  },
  toDbObj: (track) => ({ ...compat.vaccinez.toDbObj(track), ...vaccine2z.toDbObj(track) }),
})

/** As an entry of the list that took its place. */
function oldMedicine(dbObj: TrackDbObj): object[] | undefined {
  const dose = util.decimalV1.fromDbObj(dbObj.medicineDoseNum, dbObj.medicineDoseExp)
  const name = util.string.fromDbObj(dbObj.medicineName)
  if (!dose && name === undefined) return undefined
  return [{ key: name || 'Medication', ...(dose && { dose: dose.toString(), doseUnit: dbObj.medicineDoseUnit }) }]
}

function toOldMedicine(name: string, { dose, doseUnitKey }: Dose): TrackDbObj {
  return {
    medicineName: name,
    ...util.decimalV1.toDbObj(dose, 'medicineDoseNum', 'medicineDoseExp'),
    medicineDoseUnit: (dose && doseUnitKey) ?? null,
  }
}
