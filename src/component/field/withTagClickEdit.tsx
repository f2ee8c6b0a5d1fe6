/*
 * Wraps a field component so that its callbacks also report to `tagClick`. `tagClickEdit` is taken
 * out of the props here and not passed on; without it the component is drawn as it is. `onEditing`
 * takes precedence: where both handlers are given, `onPress` stays uncounted.
 */
import type { ComponentType } from 'react'
import { tagClick, wrapTagClick } from '~/client/tag'
import { assignStatic } from '~/platform/ui'

interface Editable {
  tagClickEdit?: string | null
  editing?: boolean
  onEditing?: (open: boolean) => void
  onPress?: (...args: never[]) => unknown
}

/** Counts the start of an edit under the name `tagClickEdit`; for a field that leads elsewhere, each press. */
export function withTagClickEdit<P extends object>(
  Component: ComponentType<P>,
): ComponentType<P & Pick<Editable, 'tagClickEdit'>> {
  function WithTagClickEdit({ tagClickEdit, ...rest }: P & Pick<Editable, 'tagClickEdit'>) {
    const props = rest as P & Editable
    const { editing, onEditing, onPress } = props
    if (!tagClickEdit) return <Component {...props} />
    if (onEditing) {
      const handleEditing = (open: boolean) => {
        // Closing isn't counted, nor is a field that reports open while `editing` is already true.
        if (open && !editing) tagClick(tagClickEdit)
        onEditing(open)
      }
      return <Component {...props} onEditing={handleEditing} />
    }
    return onPress ? <Component {...props} onPress={wrapTagClick(tagClickEdit, onPress)} /> : <Component {...props} />
  }
  return assignStatic(WithTagClickEdit, Component)
}
