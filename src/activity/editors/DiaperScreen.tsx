/*
 * Edits a DIAPER record: its time, what was in the diaper, rash and a note. Wet, dirty and dry are
 * three flags in the form that WetDirtyDry keeps consistent, and the dirty flag reveals the rows
 * for texture, colour and blowout. All parts read and change the one form of the editor; only the
 * fold of the texture section has state of its own.
 */
import { useState } from 'react'
import { CheckboxEditor, DatetimeEditor, Expand } from '~/component'
import { NoteEditor } from '~/kit/detail'
import {
  blankForm,
  type EditorForm,
  type EditorProps,
  EditorSheet,
  EditorSupport,
  withEditorScreen,
} from '~/kit/editor'
import { Rows } from '~/kit/sheet'
import { ToggleGroup, ToggleImageGroup, toggleInSet } from '~/kit/toggle'
import { TrackType } from '~/track'
import { useUi } from '~/ui/uiConfig'

class DiaperSupport extends EditorSupport {
  override createEmptyForm(): EditorForm {
    // The flags begin as false, the details of the poop as null for "not stated". Unticking the
    // blowout writes null again rather than false, so it returns to this blank value.
    return blankForm({
      diaperTypeDry: false,
      diaperTypePee: false,
      diaperTypePoop: false,
      diaperTypeRash: false,
      poopBlowout: null,
      poopColorKeyz: null,
      poopTextureKeyz: null,
    })
  }
}

export const DiaperScreen = withEditorScreen(Diaper, 'DIAPER', new DiaperSupport())

function Diaper(editor: EditorProps) {
  const { field, form, merge } = editor
  return (
    <EditorSheet editor={editor}>
      <DatetimeEditor {...field('beginDt')} label="Time" />
      <WetDirtyDry {...editor} />
      <Rows hidden={!form.diaperTypePoop}>
        <TextureAndColor {...editor} />
        <CheckboxEditor
          {...field('poopBlowout', 'poop_blowout')}
          label="Blowout"
          onChange={(on) => merge({ poopBlowout: on || null })}
        />
      </Rows>
      <CheckboxEditor {...field('diaperTypeRash', 'rash')} label="Diaper Rash" />
      <NoteEditor {...field('note')} label="Notes" />
    </EditorSheet>
  )
}

/** Wet and dirty go together; dry excludes both. */
function WetDirtyDry({ errors, form, pick, tag }: EditorProps) {
  // Leaves the dirty flag alone, so both can be on. Coming from dry, it gives pee true and dry
  // false in one change, and the form never holds wet and dry together.
  const setWet = (on: boolean) => pick('diaperType', { diaperTypePee: on, diaperTypeDry: false })
  // Switching dirty off hides the rows below but clears none of their values, so switching it on
  // again brings them back.
  const setDirty = (on: boolean) => pick('diaperType', { diaperTypePoop: on, diaperTypeDry: false })
  // Also clears the other two when dry is switched off, which leaves all three false as in the
  // blank form.
  const setDry = (on: boolean) => pick('diaperType', { diaperTypeDry: on, diaperTypePee: false, diaperTypePoop: false })
  return (
    <ToggleGroup
      data={[
        { label: 'wet', onChange: setWet, tagClick: tag('pee'), value: form.diaperTypePee },
        { label: 'dirty', onChange: setDirty, tagClick: tag('poop'), value: form.diaperTypePoop },
        { label: 'dry', onChange: setDry, tagClick: tag('dry'), value: form.diaperTypeDry },
      ]}
      error={errors.diaperType}
    />
  )
}

/** Opens by itself when something is chosen in it, or when the user left it open the last time. */
function TextureAndColor({ closeField, field, localActivityConfig, onChange_localActivityConfig, tag }: EditorProps) {
  const { color } = useUi()
  // The first argument is the key in the form, the second the name under which a click is counted.
  const textures = field('poopTextureKeyz', 'poopTexture')
  const colors = field('poopColorKeyz', 'poopColor')
  // Null until the user folds or unfolds the section; from then on the choice beats everything
  // else. Before that, nothing chosen and a remembered true give !(false || true), which is false,
  // so the section starts open.
  const [choice, setChoice] = useState<boolean | null>(null)
  // A set that was emptied again counts as nothing chosen, the same as null.
  const isChosen = Boolean(textures.value?.size || colors.value?.size)
  // Takes effect on the screen at once through setChoice, without waiting for the setting to be
  // stored. The stored flag means "open", hence the negation: collapsing passes true here and
  // stores false.
  const handleCollapse = (collapsed: boolean) => {
    closeField()
    setChoice(collapsed)
    void onChange_localActivityConfig({ diaperPoopTextureColor: !collapsed })
  }
  const { DiaperColor, DiaperTexture } = TrackType.byKey.DIAPER
  return (
    <Expand
      collapsed={choice ?? !(isChosen || localActivityConfig?.diaperPoopTextureColor === true)}
      label="Texture & Color"
      onCollapse={handleCollapse}
      tagClick={tag('poop_detail')}
      testID="poopDetail"
    >
      <ToggleImageGroup
        data={DiaperTexture.allOrd.map(({ imageSource, imageStyle, key, label }) => ({
          ...toggleInSet(textures, key),
          imageSource,
          imageStyle,
          label,
          outlineColor: color.charcoal,
          valueImageStyle: { true: { tintColor: color.charcoal }, false: { tintColor: color.diaperTexture } },
        }))}
        error={textures.error}
        style={pictures}
      />
      <ToggleImageGroup
        data={DiaperColor.allOrd.map(({ colorKey, imageSource, imageStyle, key, label }) => ({
          ...toggleInSet(colors, key),
          imageSource,
          imageStyle: [imageStyle, { tintColor: color[colorKey] }],
          label,
        }))}
        error={colors.error}
        style={pictures}
      />
    </Expand>
  )
}

const pictures = { paddingBottom: 12, paddingHorizontal: 8 }
