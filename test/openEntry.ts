import type { TestContext } from 'vitest'
import type { TrackForm } from '../src/commons/types'
import type { ProfileParams } from '../src/navigation/params'
import { TrackType } from '../src/track'
import type { Phone } from './browser'
import { Editor } from './editor'
import type { Guide } from './tour/Guide'

/** The editor of a stored entry. It is closed when the test fails, or the next one couldn't begin. */
export async function openEntry(
  { guide, phone }: { guide: Guide; phone: Phone },
  { key, trackTypeKey }: TrackForm,
  { childKey, familyKey }: ProfileParams,
  { onTestFailed }: Pick<TestContext, 'onTestFailed'>,
): Promise<Editor> {
  await guide.open(TrackType.byKey[trackTypeKey].nav, { childKey, familyKey, trackKey: key })
  const editor = await new Editor(phone).loaded()
  onTestFailed(async () => {
    if (await editor.sheet.isVisible()) await editor.discard()
  })
  return editor
}
