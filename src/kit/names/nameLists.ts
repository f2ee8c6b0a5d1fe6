import type { ReactNode } from 'react'
import type { ValueRow } from '~/track/setType'
import { wasUsed } from '../toggle'

/** One field of names. What it offers is the set of the editor's kind that is named like the field. */
export interface NameList {
  readonly field: 'foodz' | 'medicinez' | 'symptomz' | 'vaccinez'
  /** Of the row that opens the list, and the name of its click. */
  readonly label: string
  readonly click: string
  /** What one entry is called in the question before it is removed. */
  readonly noun: string
  readonly labelAll: string
  readonly placeholder: string
  readonly isRecent: (row: ValueRow) => unknown
  /** `row` is absent for a name that has only just been typed. */
  readonly renderIcon?: (name: string, row: ValueRow | undefined) => ReactNode
}

export const medicines: NameList = {
  field: 'medicinez',
  label: 'Medication',
  click: 'medicine',
  noun: 'Medicine',
  labelAll: 'Medications',
  placeholder: 'Add Medication',
  isRecent: wasUsed,
}

export const symptoms: NameList = {
  field: 'symptomz',
  label: 'Symptoms',
  click: 'symptom',
  noun: 'Symptom',
  labelAll: 'Symptoms',
  placeholder: 'Add Symptom',
  isRecent: wasUsed,
}

export const vaccines: NameList = {
  field: 'vaccinez',
  label: 'Vaccines',
  click: 'vaccinez',
  noun: 'Vaccine',
  labelAll: 'Vaccines',
  placeholder: 'Add Vaccine',
  isRecent: wasUsed,
}

export const foods: NameList = {
  field: 'foodz',
  label: 'Food',
  click: 'food',
  noun: 'Food',
  labelAll: 'Foods',
  placeholder: 'Add Food',
  isRecent: ({ isRecent }) => isRecent,
}

export const pageKeyOf = ({ field }: NameList): string => `${field}SearchList`
