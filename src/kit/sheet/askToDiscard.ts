import { tagClick } from '~/client/tag'
import { askToConfirm } from './askToConfirm'

interface Discarding {
  /** What goes, when that is more than the changes in the form. */
  body?: string
  /** The name under which a yes is counted. */
  click?: string
}

/** Asks before a changed form is left. */
export async function askToDiscard({
  body = 'Do you want to discard these changes?',
  click = 'cancel_editor_dicard',
}: Discarding = {}): Promise<boolean> {
  const isDiscarded = await askToConfirm({
    title: 'Discard Changes',
    body,
    confirmLabel: 'Discard',
  })
  tagClick(isDiscarded ? click : 'cancel_editor_dismiss')
  return isDiscarded
}
