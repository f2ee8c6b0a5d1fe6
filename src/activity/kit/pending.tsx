/** Members of the kit whose own modules are still being written: their properties, so that editors can already be built on them. */
import type { Photo } from '~/commons/types'
import type { EditorProps } from '~/component/protocol'
import type { Style } from '~/ui/style'

export interface PhotoEditorProps extends Pick<EditorProps<Photo>, 'value' | 'onChange' | 'error' | 'tagClickEdit' | 'testID' | 'ui'> {
  onPress?: (() => void) | undefined
  route: { readonly params?: object | undefined }
  labelAdd?: string
  labelEdit?: string
  tagClick?: string
  imageStyle?: Style
  style?: Style
}

/** Draws nothing yet. */
export const PhotoEditor = (_: PhotoEditorProps) => null
