import { QuantityEditor, type QuantityEditorProps } from './QuantityEditor'
import { QuantityEditorVertical, type QuantityEditorVerticalProps } from './QuantityEditorVertical'

/** The amounts of the app, by how many digits they take. */
export const DoseEditor = (props: QuantityEditorProps) => <QuantityEditor digits={doseDigits} thousands {...props} />
export const LengthEditor = (props: QuantityEditorProps) => <QuantityEditor digits={lengthDigits} {...props} />
export const VolumeEditor = (props: QuantityEditorProps) => <QuantityEditor thousands {...props} />
export const VolumeEditorVertical = (props: QuantityEditorVerticalProps & { tagClickEdit?: string | null }) => (
  <QuantityEditorVertical thousands {...props} />
)

// a newborn's dose may be a few hundredths of a milligram
const doseDigits = { fractions: true, maxFrac: 6, maxWhol: 6 }
const lengthDigits = { maxFrac: 3, maxWhol: 3 }
