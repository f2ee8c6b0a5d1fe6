import type { Dose } from '~/commons/types'
import { dose as doseUnits } from '~/commons/unit'
import { DoseEditor, SelectIav } from '~/component'
import type { AnyEditor } from '../editor'
import { unitConfigKey } from '../unit/units'
import { NameRows, nameRow } from './NameRows'
import { medicines } from './nameLists'
import { withEntry } from './nameMap'

/** The medicines of an entry, each with its dose. */
export function MedicineRows({ editor }: { editor: AnyEditor }) {
  return <NameRows editor={editor} list={medicines} renderRow={(name) => <DoseRow editor={editor} name={name} />} />
}

function DoseRow({ editor, name }: { editor: AnyEditor; name: string }) {
  const { editing, form, merge, onChange_localActivityConfig, onEditing, tag, trackTypeKey } = editor
  const entry = form.medicinez?.[name]
  const field = `medicinez_${name}`
  const barID = `SelectMedicineDoseUnitIav_${name}`
  const change = (patch: Dose) => merge({ medicinez: withEntry(form.medicinez, name, { ...entry, ...patch }) })
  const chooseUnit = (unitKey: string | null) => {
    change({ doseUnitKey: unitKey ?? undefined })
    // kept, but never offered: the unit of one medicine says nothing about the next
    if (unitKey) void onChange_localActivityConfig({ [unitConfigKey(trackTypeKey, 'medicineDose')]: unitKey })
  }
  return (
    <>
      <DoseEditor
        {...nameRow}
        editing={editing[field] === true}
        emptyLabel="Add dose"
        fixedChildren
        inputAccessoryViewID={barID}
        label={name}
        onChange={(dose) => change({ dose: dose ?? undefined })}
        onEditing={onEditing(field)}
        tagClickEdit={tag('medicineDose')}
        testID={field}
        unit={doseUnits.byKey[entry?.doseUnitKey ?? '']}
        value={entry?.dose}
      />
      <SelectIav
        accessibilityLabel="Unit"
        allowEmpty
        data={doseUnits.toData()}
        labelClear="none"
        nativeID={barID}
        onChange={chooseUnit}
        segmentedStyle={{ width: 260 }}
        tagClick="unit_keyboard"
        value={entry?.doseUnitKey}
      />
    </>
  )
}
