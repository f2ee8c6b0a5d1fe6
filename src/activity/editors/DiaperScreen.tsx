import { useState } from 'react'
import { CheckboxEditor, DatetimeEditor, Expand, useFormFields } from '~/component'
import { NoteEditor } from '~/kit/detail'
import {
  EditorFooter,
  type EditorForm,
  type EditorProps,
  EditorSupport,
  editorOptions,
  withEditorScreen,
} from '~/kit/editor'
import { EditorShortcutItems, ScreenEditor, setWith } from '~/kit/sheet'
import { ToggleGroup, ToggleImageGroup } from '~/kit/toggle'
import { Text, View } from '~/platform/ui'
import { TrackType } from '~/track'
import { Sep } from '~/ui/Sep'
import { setDisplay } from '~/ui/style'
import { useUi } from '~/ui/uiConfig'
import { now, timeZone } from '~/util/clock'
import { beginOfSecond } from '~/util/date'

class DiaperSupport extends EditorSupport {
  override createEmptyForm(): EditorForm {
    return {
      beginDt: beginOfSecond(now()),
      diaperTypeDry: false,
      diaperTypePee: false,
      diaperTypePoop: false,
      diaperTypeRash: false,
      note: null,
      photo: null,
      poopBlowout: null,
      poopColorKeyz: null,
      poopTextureKeyz: null,
      tz: timeZone(),
    }
  }
}

function Diaper(props: EditorProps) {
  const { childKey, childz, familyKey, form, navigationOptions, trackKey } = props
  const { color } = useUi()
  const { errors, field, merge, onEditing } = useFormFields(props)
  /** Marks the control as the one in use, which closes the open field. */
  const pick = (name: string, patch: EditorForm) => {
    onEditing(name)(true)
    merge(patch)
  }
  const { diaperTypeDry, diaperTypePee, diaperTypePoop } = form
  const typez = [
    {
      label: 'wet',
      tagClick: 'pee_diaper',
      value: diaperTypePee,
      onChange: (on: boolean) => pick('diaperType', { diaperTypePee: on, diaperTypeDry: false }),
    },
    {
      label: 'dirty',
      tagClick: 'poop_diaper',
      value: diaperTypePoop,
      onChange: (on: boolean) => pick('diaperType', { diaperTypePoop: on, diaperTypeDry: false }),
    },
    {
      label: 'dry',
      tagClick: 'dry_diaper',
      value: diaperTypeDry,
      onChange: (on: boolean) => pick('diaperType', { diaperTypeDry: on, diaperTypePee: false, diaperTypePoop: false }),
    },
  ]
  const dirtyOnly = setDisplay(diaperTypePoop)
  return (
    <ScreenEditor formError={errors} navigation={props.navigation} navigationOptions={navigationOptions}>
      <EditorShortcutItems
        childKey={childKey}
        childz={childz}
        familyKey={familyKey}
        trackKey={trackKey}
        trackTypeKey="DIAPER"
      />
      <DatetimeEditor {...field('beginDt')} label="Time" tagClickEdit="beginDt_diaper" testID="beginDt" />
      <Sep />
      <ToggleGroup
        data={typez.map((type) => ({
          ...type,
          testID: type.label,
          valueStyle: { false: { color: color.kuviBlueWhite } },
        }))}
        error={errors.diaperType}
      />
      <Sep />
      <View style={dirtyOnly}>
        <TextureAndColor {...props} errors={errors} pick={pick} />
        <Sep />
        <CheckboxEditor
          label="Blowout"
          onChange={(on) => pick('poopBlowout', { poopBlowout: on || null })}
          tagClick="poop_blowout_diaper"
          testID="poopBlowout"
          value={form.poopBlowout}
        />
        <Sep />
      </View>
      <CheckboxEditor {...field('diaperTypeRash')} label="Diaper Rash" tagClick="rash_diaper" testID="diaperTypeRash" />
      <Sep />
      <NoteEditor {...field('note')} label="Notes" tagClickEdit="note_diaper" testID="note" />
      <Sep />
      <EditorFooter {...props} photo={field('photo')} tagBase="diaper" />
    </ScreenEditor>
  )
}
Diaper.navigationOptions = editorOptions('DIAPER')

export const DiaperScreen = withEditorScreen(Diaper, 'DIAPER', new DiaperSupport())

interface DetailsProps extends EditorProps {
  errors: ReturnType<typeof useFormFields>['errors']
  pick(name: string, patch: EditorForm): void
}

/** Opens by itself when something is chosen in it, or when the user left it open the last time. */
function TextureAndColor({ errors, form, localActivityConfig, onChange_localActivityConfig, pick }: DetailsProps) {
  const { color } = useUi()
  const [choice, setChoice] = useState<boolean | null>(null)
  const { poopColorKeyz, poopTextureKeyz } = form
  const isChosen = Boolean(poopColorKeyz?.size || poopTextureKeyz?.size)
  const collapsed = choice ?? !(isChosen || localActivityConfig?.diaperPoopTextureColor === true)
  const handleCollapse = (next: boolean) => {
    setChoice(next)
    void onChange_localActivityConfig({ diaperPoopTextureColor: !next })
  }
  const { DiaperColor, DiaperTexture } = TrackType.byKey.DIAPER
  const textures = DiaperTexture.allOrd.map(({ imageSource, imageStyle, key, label }) => ({
    imageSource,
    imageStyle,
    label,
    onChange: (on: boolean) => pick('poopTextureKeyz', { poopTextureKeyz: setWith(poopTextureKeyz, key, on) }),
    tagClick: 'poopTexture_diaper',
    value: poopTextureKeyz?.has(key) ?? false,
    valueImageStyle: { true: { tintColor: color.charcoal }, false: { tintColor: color.diaperTexture } },
  }))
  const colors = DiaperColor.allOrd.map(({ colorKey, imageSource, imageStyle, key, label }) => ({
    imageSource,
    imageStyle: [imageStyle, { tintColor: color[colorKey as keyof typeof color] }],
    label,
    onChange: (on: boolean) => pick('poopColorKeyz', { poopColorKeyz: setWith(poopColorKeyz, key, on) }),
    tagClick: 'poopColor_diaper',
    value: poopColorKeyz?.has(key) ?? false,
  }))
  const errorOf = (name: string) =>
    errors[name] && <Text style={{ color: color.redError, textAlign: 'center' }}>{errors[name]}</Text>
  return (
    <Expand
      collapsed={collapsed}
      label="Texture & Color"
      onCollapse={handleCollapse}
      tagClick="poop_detail_diaper"
      testID="poopDetail"
    >
      <ToggleImageGroup data={textures} style={pictures} />
      {errorOf('poopTextureKeyz')}
      <ToggleImageGroup data={colors} style={pictures} />
      {errorOf('poopColorKeyz')}
    </Expand>
  )
}

const pictures = { paddingBottom: 12, paddingHorizontal: 8 }
