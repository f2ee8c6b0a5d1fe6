import { View } from '~/platform/ui'
import { Screen } from '~/ui/Screen'
import { uiConfig, useUi } from '~/ui/uiConfig'
import { Segmented } from '../choice'
import { Toast } from '../display'
import { ButtonGallery } from './ButtonGallery'
import { ChoiceGallery } from './ChoiceGallery'
import { DisplayGallery } from './DisplayGallery'
import { FieldGallery } from './FieldGallery'
import { ListGallery } from './ListGallery'
import { NumberGallery } from './NumberGallery'
import { TextGallery } from './TextGallery'
import { TimeGallery } from './TimeGallery'

/** Every control of the kit in all its states, for looking at while one works on them. */
export function GalleryScreen() {
  const ui = useUi()
  return (
    <Screen keyboardAvoiding toast={<Toast />}>
      <View style={{ marginHorizontal: 16, marginTop: 16 }}>
        <Segmented
          accessibilityLabel="Theme"
          data={themes}
          onChange={(dark) => {
            uiConfig.darkActive = dark
          }}
          value={ui.config.dark}
        />
      </View>
      <ButtonGallery />
      <FieldGallery />
      <ChoiceGallery />
      <TextGallery />
      <NumberGallery />
      <TimeGallery />
      <DisplayGallery />
      <ListGallery />
    </Screen>
  )
}

const themes = [
  { label: 'Light', value: false },
  { label: 'Dark', value: true },
]
