/*
 * Puts the galleries on one screen under two switches, one for the theme and one for what is
 * shown. The theme goes into the shared uiConfig and comes back through useUi, whereas the choice
 * of part is local state.
 */
import { useState } from 'react'
import { Segmented, Toast } from '~/component'
import { View } from '~/platform/ui'
import { Screen } from '~/ui/Screen'
import { uiConfig, useUi } from '~/ui/uiConfig'
import { ButtonGallery } from './ButtonGallery'
import { ChoiceGallery } from './ChoiceGallery'
import { DisplayGallery } from './DisplayGallery'
import { EditorGallery } from './EditorGallery'
import { FieldGallery } from './FieldGallery'
import { ListGallery } from './ListGallery'
import { NumberGallery } from './NumberGallery'
import { TextGallery } from './TextGallery'
import { TimeGallery } from './TimeGallery'

/** Every control of the kit in all its states, for looking at while one works on them. */
export function GalleryScreen() {
  const ui = useUi()
  // False shows the single controls, true the blocks of editors. Switching unmounts the other
  // part, so whatever was entered there is gone on return.
  const [ofEditors, setOfEditors] = useState(false)
  return (
    <Screen keyboardAvoiding toast={<Toast />}>
      <View style={{ gap: 8, marginHorizontal: 16, marginTop: 16 }}>
        <Segmented
          accessibilityLabel="Theme"
          data={themes}
          onChange={(dark) => {
            // Set on the shared config, so the change is not confined to this screen; the switch
            // itself shows ui.config.dark.
            uiConfig.darkActive = dark
          }}
          value={ui.config.dark}
        />
        <Segmented accessibilityLabel="Shown" data={parts} onChange={setOfEditors} value={ofEditors} />
      </View>
      {ofEditors ? <EditorGallery /> : <Controls />}
    </Screen>
  )
}

const Controls = () => (
  <>
    <ButtonGallery />
    <FieldGallery />
    <ChoiceGallery />
    <TextGallery />
    <NumberGallery />
    <TimeGallery />
    <DisplayGallery />
    <ListGallery />
  </>
)

const themes = [
  { label: 'Light', value: false },
  { label: 'Dark', value: true },
]
const parts = [
  { label: 'Controls', value: false },
  { label: 'Blocks of editors', value: true },
]
