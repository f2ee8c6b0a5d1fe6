/*
 * Shows the larger blocks of the record editors: timers, amounts with units, toggles, search lists
 * and photos. The timers and amounts write into plain form objects held in state, joined to them
 * by useFormFields. Toggles and search lists keep their own lists of chosen names. The photo
 * editors look up models through RootModelContext, so a small stand-alone root supplies them, with
 * a storage that does no work and reads each upload state out of the picture's own uri.
 */
import { useMemo, useState } from 'react'
import type { Photo, Track } from '~/commons/types'
import { length, mass, volume } from '~/commons/unit'
import { useFormFields } from '~/component'
import { RootModelContext } from '~/component/model'
import { PhotoEditor } from '~/kit/photo'
import { SearchList, SearchListMulti } from '~/kit/search'
import { PumpTimerForm, SleepTimerForm } from '~/kit/timer'
import { RadioEditorGroup, ToggleGroup, ToggleImageGroup, useTrackSetValuez } from '~/kit/toggle'
import { AmountEditor } from '~/kit/unit'
import { PhotoModel } from '~/model/familyModel/photoModel'
import type { RootModel } from '~/model/rootModel/RootModel'
import { View } from '~/platform/ui'
import { DiaperColor, DiaperTexture } from '~/track/enum/diaper'
import { allFormulaNamez } from '~/track/setType'
import { Sep } from '~/ui/Sep'
import { useUi } from '~/ui/uiConfig'
import { now } from '~/util/clock'
import { Group } from './Group'

/**
 * A record under construction: a field may be absent, or null, on top of the type it has in Track.
 */
type Form = { [K in keyof Track]?: Track[K] | null }

/** The blocks that the editors of records are made of. */
export function EditorGallery() {
  // Each block has a form of its own, so a change to the sleep timer cannot alter the pumping or
  // the amounts.
  const [sleep, setSleep] = useState<Form>({})
  const [pump, setPump] = useState<Form>({})
  const [amounts, setAmounts] = useState<Form>({})
  const sleepFields = useFormFields({ form: sleep, onChangeForm: setSleep })
  const pumpFields = useFormFields({ form: pump, onChangeForm: setPump })
  const amountFields = useFormFields({ form: amounts, onChangeForm: setAmounts })
  // Shared by the three amount editors, which differ in label, name and unit type; the name tells
  // which field of the one form is meant.
  const amount = { clearable: true, editor: { ...amountFields, form: amounts, trackTypeKey: 'GROW' } }
  return (
    <>
      <Group rows title="Sleep">
        <SleepTimerForm {...sleepFields} form={sleep} tagBase="sleep" />
      </Group>
      <Group rows title="Pumping">
        <PumpTimerForm {...pumpFields} form={pump} tagBase="pump" />
      </Group>
      <Group rows title="Amounts with a unit">
        <AmountEditor {...amount} label="Weight" name="weight" unitType={mass} />
        <AmountEditor {...amount} label="Height" name="height" unitType={length} />
        <AmountEditor {...amount} label="Amount" name="bottleVolume" unitType={volume} />
      </Group>
      <Toggles />
      <SearchLists />
      <Photos />
    </>
  )
}

function Toggles() {
  const { color } = useUi()
  // One list serves the toggle groups and the radio group alike. The starting keys switch on one
  // toggle in each of the three toggle groups. Null is allowed because the radio group's onChange
  // sets the list directly.
  const [on, setOn] = useState<readonly string[] | null>(['dirty', 'MUSH', 'GREEN'])
  // Builds the props that tie one key to the shared list. The updater works from the last state,
  // so changes made before a render are not lost: 'wet' switched on gives ['dirty', 'MUSH',
  // 'GREEN', 'wet'], and 'dirty' switched off then leaves the other three.
  const toggle = (key: string) => ({
    onChange: (value: boolean) =>
      setOn((last) => (value ? [...(last ?? []), key] : (last ?? []).filter((other) => other !== key))),
    testID: key,
    value: on?.includes(key) ?? false,
  })
  const textures = DiaperTexture.allOrd.map(({ key, ...item }) => ({
    ...toggle(key),
    ...item,
    large: true,
    valueImageStyle: { true: { tintColor: color.charcoal }, false: { tintColor: color.diaperTexture } },
  }))
  // colorKey is only a name in the palette, so it is looked up here, and the tint follows the
  // theme. It comes after imageStyle because later styles win.
  const colors = DiaperColor.allOrd.map(({ colorKey, imageStyle, key, ...item }) => ({
    ...toggle(key),
    ...item,
    imageStyle: [imageStyle, { tintColor: color[colorKey] }],
    large: true,
  }))
  return (
    <Group title="Toggles">
      <ToggleGroup data={['wet', 'dirty', 'dry'].map((label) => ({ ...toggle(label), label }))} error="Required" />
      <ToggleImageGroup data={textures} />
      <ToggleImageGroup data={colors} />
      <RadioEditorGroup
        data={[{ value: 'Steamed' }, { value: 'Puréed' }, { disabled: true, value: 'Fried' }]}
        onChange={setOn}
        value={on}
      />
      <Sep />
    </Group>
  )
}

function SearchLists() {
  // Read on mount and then kept, so both lists are worked out for the same moment on each render.
  const [nowDt] = useState(now)
  const foods = useTrackSetValuez('FEED.SOLID:foodz', { nowDt })
  const formulas = useTrackSetValuez('FEED.BOTTLE:formulaNamez', { nowDt }, allFormulaNamez)
  // The browser tests build on these names: 'Grandma’s stew' is expected as the first line under
  // 'Just Added'.
  const [chosen, setChosen] = useState<readonly string[] | null>(['Banana', 'Grandma’s stew'])
  const [formula, setFormula] = useState<string | null>('Nan Pro')
  const tall = { height: 420 }
  return (
    <Group title="Search lists">
      <View style={tall} testID="foods">
        <SearchListMulti
          data={foods}
          labelRecent="Recently Given"
          matchRecent={isEarly}
          onChange={setChosen}
          placeholder="Add Food"
          value={chosen}
        />
      </View>
      <View style={[tall, { marginTop: 16 }]} testID="formulas">
        <SearchList
          autoCapitalize="words"
          data={formulas}
          labelAll="Formulas"
          onChange={setFormula}
          placeholder="Add Formula"
          value={formula}
        />
      </View>
    </Group>
  )
}
/**
 * Decides which foods go under 'Recently Given' by their first letter, so that section does not
 * depend on any real history. The match is case-sensitive.
 */
const isEarly = ({ key }: { key: string }) => key.startsWith('A')

function Photos() {
  // Made once per mount. A new root on each render would bring an empty map, and with it new photo
  // models.
  const root = useMemo(createPhotoRoot, [])
  const photo = { route, testID: 'photo' }
  const [added, setAdded] = useState<Photo | null>(null)
  return (
    <RootModelContext value={root}>
      <Group title="Photos">
        <PhotoEditor {...photo} onChange={setAdded} value={added} />
        <PhotoEditor
          {...photo}
          onChange={() => {}}
          onPress={() => {}}
          value={{ uri: picture('done', 400, 300), wh: { width: 400, height: 300 } }}
        />
        <PhotoEditor {...photo} onChange={() => {}} value={{ uri: picture('upload', 300, 600), uploading: true }} />
        <PhotoEditor
          {...photo}
          error="Photo save failed"
          onChange={() => {}}
          value={{ error: true, uploading: true, uri: picture('error', 120, 90) }}
        />
        <PhotoEditor {...photo} value={{ uri: picture('download', 400, 300) }} />
      </Group>
    </RootModelContext>
  )
}

const route = { params: { familyKey: 'gallery' } }

/** Named after the state that its upload is in. */
const picture = (status: string, width: number, height: number) =>
  `data:image/svg+xml,${encodeURIComponent(
    `<svg xmlns="http://www.w3.org/2000/svg" id="${status}" width="${width}" height="${height}"><rect width="100%" height="100%" fill="#8fb8ad"/><circle cx="50%" cy="60%" r="25%" fill="#f6e3c5"/></svg>`,
  )}`

/**
 * Builds just as much of a root model as the path user().family().photo(uri) needs. Uploads and
 * deletions do nothing, and no listener is ever called, so a photo stays in the state that get
 * reports.
 */
function createPhotoRoot(): RootModel {
  const ignore = () => {}
  const storage = {
    beginDelete: ignore,
    beginDeleteIfUnattached: ignore,
    beginUpload: ignore,
    // In the encoded uri, id="done" reads id%3D%22done%22. The group takes word characters and
    // stops at the next %, which gives 'done'. A uri without such an id, as a newly picked photo
    // may have, counts as 'upload'.
    get: async (uri: string) => ({ status: /id%3D%22(\w+)/.exec(uri)?.[1] ?? 'upload' }),
    off: ignore,
    on: ignore,
  }
  const photoz = new Map<string, PhotoModel>()
  // The same uri gets the same model back, so the state a model holds outlasts a render.
  const photo = (uri: string) => {
    const model = photoz.get(uri) ?? new PhotoModel(storage, uri, 'gallery', 'user')
    photoz.set(uri, model)
    return model
  }
  // The cast hides that the rest of RootModel is absent: a photo editor that starts to call
  // another member will fail at run time, not in the type check.
  return { user: () => ({ family: () => ({ photo }), familyKeyz: () => null }) } as unknown as RootModel
}
