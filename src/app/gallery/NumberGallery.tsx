/*
 * Shows the editors for volumes, weights, doses and bare quantities, with values kept as Decimal.
 * The unit chosen in the bar is a field like the others, and it sets the unit of both volume
 * editors.
 */
import { mass, volume } from '~/commons/unit'
import { DoseEditor, MassEditor, QuantityEditor, SelectIav, VolumeEditor, VolumeEditorVertical } from '~/component'
import { Decimal } from '~/util/decimal'
import { Group } from './Group'
import { useFields } from './useFields'

export function NumberGallery() {
  const { field, open, values } = useFields({
    bottle: Decimal('4.5'),
    unit: 'FLOZ',
    mass: Decimal('7.5'),
    kilos: Decimal('3.42'),
    shown: Decimal(12),
  })
  const { onChange: onChangeUnit } = field<string | null>('unit', '')
  // Looks up the chosen key; a key that volume does not know, including a cleared one, falls back
  // to the base unit.
  const unit = volume.byKey[String(values.unit)] ?? volume.base
  // Serves only to track editing: the weight in pounds has a second input, which counts as open
  // while open is 'ounces'.
  const ounces = field('ounces', '')
  // Taken by position, so the names hold only while mass.all keeps this order. Either may be
  // undefined, hence the checks before rendering.
  const [pound, kilo] = mass.all
  return (
    <Group rows title="Amounts">
      <VolumeEditorVertical {...field('large', 'Amount')} unit={unit} />
      <VolumeEditor {...field('bottle', 'Bottle')} inputAccessoryViewID="GalleryUnitIav" unit={unit} />
      {pound && (
        <MassEditor
          {...field('mass', 'Weight')}
          editingOz={open === 'ounces'}
          onEditingOz={ounces.onEditing}
          unit={pound}
        />
      )}
      {kilo && <MassEditor {...field('kilos', 'In kilos')} unit={kilo} />}
      <DoseEditor {...field('dose', 'Dose')} error="Required" />
      <QuantityEditor label="Only shown" value={Decimal(12)} />
      <SelectIav data={volume.toData()} nativeID="GalleryUnitIav" onChange={onChangeUnit} value={unit.key} />
    </Group>
  )
}
