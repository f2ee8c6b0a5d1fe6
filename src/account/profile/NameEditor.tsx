import type { ComponentProps } from 'react'
import { TextEditor } from '../kit'

/** The first row of every profile. */
export const NameEditor = (props: ComponentProps<typeof TextEditor>) => (
  <TextEditor
    autoCapitalize="words"
    autoCorrect={false}
    hideTopSep
    label="First Name"
    returnKeyType="done"
    tagSecret
    textContentType="name"
    {...props}
  />
)
