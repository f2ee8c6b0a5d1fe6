import { type FormScreenProps, translateFormError, useFormHeader, withFormScreen } from '~/component'
import { useRootModel } from '~/component/model'
import type { ChildAvatar } from '~/model/familyModel/familyChildz/avatarz'
import { toShownUri } from '~/native/photoFile'
import type { Navigation, ScreenProps } from '~/navigation'
import { Screen } from '~/ui/Screen'
import { type AvatarProps, FamilyChildAvatarSupport } from './FamilyChildAvatarSupport'
import { ImageCrop } from './ImageCrop'

/** Places a freshly picked photo in a profile's circle. */
export function FamilyChildAvatarScreen({ navigation, route }: ScreenProps<'/account/family/child/avatar'>) {
  const { avatarPhotoUri, childKey, familyKey } = route.params
  const avatarz = useRootModel()?.user().family(familyKey)?.childAvatarz()
  return <Form avatarPhotoUri={avatarPhotoUri} avatarz={avatarz} childKey={childKey} navigation={navigation} />
}
FamilyChildAvatarScreen.navigationOptions = { title: 'Select Photo' }

interface Props extends FormScreenProps<ChildAvatar>, AvatarProps {
  navigation: Navigation
}

const Form = withFormScreen<ChildAvatar, unknown, Props>(Crop, (props) => new FamilyChildAvatarSupport(props))

function Crop(props: Props) {
  const { form, formError, onChangeForm } = props
  useFormHeader(props, { cancelLabel: 'Cancel' })
  return (
    <Screen formError={translateFormError(formError)} safeAreaInset={{ top: 'skip' }} scroll={false}>
      <ImageCrop
        onChange={(offset) => onChangeForm({ ...form, offset })}
        uri={form.uri && toShownUri(form.uri)}
        value={form.offset}
      />
    </Screen>
  )
}
