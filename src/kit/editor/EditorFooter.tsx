import type { Photo } from '~/commons/types'
import type { FormField } from '~/component'
import { Text, View } from '~/platform/ui'
import { useUi } from '~/ui/uiConfig'
import { PhotoEditor } from '../photo'
import { InsetButton } from '../sheet'
import type { EditorForm, EditorProps } from './types'
import { toTrackForm } from './types'
import { isCreate } from './withEditorScreen'

export interface EditorFooterProps
  extends Pick<
    EditorProps<EditorForm, never>,
    'childKey' | 'familyKey' | 'familyUserz' | 'form' | 'navigation' | 'onDelete' | 'route' | 'trackKey'
  > {
  /** Ends the names of the clicks, e.g. "diaper". */
  tagBase: string
  photo: Omit<FormField<Photo | null | undefined>, 'error'>
  /** Whose own records they are needs no telling. */
  hideCreator?: boolean
}

/** What every editor ends with: the photo, who recorded the entry, and the way to delete it. */
export function EditorFooter({
  childKey,
  familyKey,
  familyUserz,
  form,
  hideCreator,
  navigation,
  onDelete,
  photo,
  route,
  tagBase,
  trackKey,
}: EditorFooterProps) {
  const { color, fontFamily } = useUi()
  const isNew = isCreate({ route })
  const creator =
    familyUserz && familyUserz.length > 1 ? familyUserz.find(({ key }) => key === form.createUserKey) : undefined
  const openPhoto = () => {
    photo.onEditing(true)
    navigation.navigate('/activity/photo', { childKey, familyKey, track: toTrackForm(form), trackKey })
  }
  return (
    <>
      <PhotoEditor
        onChange={photo.onChange}
        onPress={openPhoto}
        route={route}
        tagClick={`photo_${tagBase}`}
        tagClickEdit={`${form.photo ? 'edit' : 'add'}Photo_${tagBase}`}
        testID="photo"
        value={photo.value}
      />
      {!isNew && !hideCreator && creator?.name && (
        <Text
          style={{
            color: color.charcoal,
            fontFamily: fontFamily.sansSerif,
            fontSize: 14,
            marginTop: 16,
            textAlign: 'center',
          }}
        >
          Activity saved by {creator.name}
        </Text>
      )}
      {!isNew && (
        <View style={{ marginTop: 16 }}>
          <InsetButton
            label="Delete"
            onPress={() => onDelete()}
            secondary
            style={{ color: color.redError }}
            tagClick={`delete_${tagBase}`}
            testID="delete"
          />
        </View>
      )}
    </>
  )
}
