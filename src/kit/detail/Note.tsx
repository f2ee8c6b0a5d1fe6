import type { ComponentProps } from 'react'
import { TextareaEditor } from '~/component'
import { ImageStack, View } from '~/platform/ui'
import type { ImageSource } from '~/static'
import type { Style } from '~/ui/style'
import { useUi } from '~/ui/uiConfig'

const picture = (name: string, path: string): ImageSource => ({ name, width: 16, height: 16, svg: `<path ${path}/>` })
const sheet = picture(
  'note_outline',
  'd="M3.5 1.5H12.5V14.5H6L3.5 12ZM6 5H10M6 8H10" fill="none" stroke="currentColor" stroke-linejoin="round" stroke-linecap="round"',
)
const fold = picture('note_corner', 'd="M3 11.5H6.5V15Z" fill="currentColor"')

/** Tells at the top right corner of its parent that there is a note. */
export function NoteIndicator({ style }: { style?: Style }) {
  const { color, config } = useUi()
  const layers = [
    // which can hardly be told from its ground at night
    { source: sheet, tintColor: color[config.dark ? 'kuviBlueWhite' : 'darkSurface2'] },
    { source: fold, tintColor: color.kuviBlueWhite },
  ]
  return (
    <View style={[corner, { backgroundColor: color.whiteSurface }, style]}>
      <ImageStack layers={layers} />
    </View>
  )
}

const corner = { height: 16, position: 'absolute', right: 0, top: 0, width: 16 } as const

/** The field "Notes" of every editor. */
export function NoteEditor(props: ComponentProps<typeof TextareaEditor>) {
  return (
    <View>
      <TextareaEditor {...props} />
      {props.value ? <NoteIndicator /> : null}
    </View>
  )
}
