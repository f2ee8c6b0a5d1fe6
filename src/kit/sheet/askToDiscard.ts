import { tagClick } from '~/client/tag'
import { askToConfirm } from './askToConfirm'

/** Asks before a changed form is left; `click` is the name under which a yes is counted. */
export async function askToDiscard(click = 'cancel_editor_dicard'): Promise<boolean> {
  const isDiscarded = await askToConfirm({
    title: 'Discard Changes',
    body: 'Do you want to discard these changes?',
    confirmLabel: 'Discard',
  })
  tagClick(isDiscarded ? click : 'cancel_editor_dismiss')
  return isDiscarded
}
