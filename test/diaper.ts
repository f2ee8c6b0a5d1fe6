/** Recording a diaper change, the shortest way to a record. */
import type { Phone } from './browser'
import { card } from './editor'

export async function fillIn(phone: Phone, note: string): Promise<void> {
  await card(phone, 'DIAPER').getByTestId('add').click()
  await phone.press('wet')
  await phone.press('note!editor')
  await phone.type('note', note)
}
export const save = (phone: Phone): Promise<void> => phone.page.getByRole('button', { name: 'Save' }).click()

export async function record(phone: Phone, note: string): Promise<void> {
  await fillIn(phone, note)
  await save(phone)
  await phone.gone('note')
}

/** The notes on the home screen, in the order of the alphabet; each begins with "note". */
export const notes = async (phone: Phone): Promise<string[]> => {
  const rows = await card(phone, 'DIAPER').getByTestId('item').allInnerTexts()
  return rows.flatMap((text) => /note \w+/.exec(text)?.[0] ?? []).sort()
}
