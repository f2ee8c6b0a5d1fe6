/** Growth, milestones, the lists of a profile and the pictures that leave the app, on a phone at night. */
import { readFileSync } from 'node:fs'
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import { openApp, type Phone } from './browser'
import { seedGrowthFamily } from './growthFamily'

let app: Awaited<ReturnType<typeof openApp>>
let family: Awaited<ReturnType<typeof seedGrowthFamily>>
let phone: Phone
beforeAll(async () => {
  app = await openApp()
  family = await seedGrowthFamily(app.address.slice(0, -1))
  phone = await app.newPhone({ colorScheme: 'dark' })
  await phone.logIn(family.email)
  // the oldest records come last
  await open('grow')
  await shown('graphPoint').nth(11).waitFor()
}, 120_000)
afterEach(() => expect(phone.errors.splice(0)).toEqual([]))
afterAll(() => app?.close())

const open = (page: string, params: Record<string, string> = {}) =>
  phone.open(`child/history/${page}`, { childKey: family.childKey, familyKey: family.familyKey, ...params })
const shown = (testID: string) => phone.page.getByTestId(testID).filter({ visible: true })
const rows = () => shown('trackRow')
const button = (name: string) => phone.page.getByRole('button', { exact: true, name }).last()
const sheet = () => phone.page.getByRole('dialog').last()
const back = () => phone.page.keyboard.press('Escape')
const summary = () => expect.poll(() => phone.read('growSummary'))
async function save() {
  await sheet().getByRole('button', { exact: true, name: 'Save' }).click()
  await sheet().waitFor({ state: 'detached' })
}

test('the chart has nine curves, and a finger gets the dot that it touches', async () => {
  await open('grow', { fieldKey: 'nonsense' })
  await summary().toMatch(/Weight 9.24 kg Girls Percentile \d\d\w\w Age 1[01] months Source: WHO/)
  await expect.poll(() => Promise.all([shown('curve').count(), shown('graphPoint').count()])).toEqual([9, 12])
  await phone.page
    .getByRole('img', { name: /^Chart of Weight in kg, .* percentile of girls, 12 measurements$/ })
    .waitFor()

  // the room of the older neighbour lies over this dot
  const dot = phone.page.getByRole('button', { name: /Weight 8.57.kg, Girls Percentile \d\d\w\w, Age \d months$/ })
  await dot.tap({ force: true, position: { x: 16, y: 25 } })
  await summary().toContain('Weight 8.57 kg')
  await dot.press('Enter')
  await phone.gone('growSummary')
  await shown('graphPoint').last().press('Enter')
  await summary().toMatch(/Weight 3.4 kg Girls Percentile 64th Birth/)

  await phone.press('growType!item:Height')
  await summary().toContain('Height 50 cm')
  await button('Edit').click()
  await sheet().getByRole('button', { exact: true, name: 'Save' }).click({ trial: true })
  // Back closes the editor, then the card, then the page
  await back()
  await sheet().waitFor({ state: 'detached' })
  await summary().toContain('Height 50 cm')
  await back()
  await phone.gone('growSummary')
  await button('List').waitFor()
  await back()
  await phone.gone('growGraph')
})

test('one Back leaves the chart with the card that it opened by itself', async () => {
  await open('grow')
  await summary().toContain('Weight 9.24 kg')
  await back()
  await phone.gone('growGraph')
})

test('a baby born early is measured from the due date', async () => {
  await open('grow', { childKey: 'early' })
  await phone.at('DUE DATE').waitFor({ state: 'attached' })
  await phone.see('Theo', 'lb', 'weeks')
  await button('List').click()
  await expect.poll(() => rows().count()).toBe(4)
  const textz = (await rows().allInnerTexts()).map((text) => text.replace(/\s+/g, ' '))
  expect(textz.slice(1)).toEqual([
    'Weight 7 lb 6 oz Boys Percentile 50th Age 8 weeks',
    'Weight 5 lb 4 oz Age 4 weeks',
    'Weight 3 lb 8 oz Birth',
  ])
  await expect.poll(() => shown('share').count()).toBe(0)
  await phone.press('growType!item:Height')
  await phone.see('No Height measurements have been recorded')
})

test('what the chart lacks is asked for', async () => {
  await open('grow', { childKey: 'noSex' })
  await phone.see('Add your child’s sex to display the matching growth charts.', 'Add now')
  await summary().toMatch(/Girls Percentile .* Boys Percentile/)
  expect(await phone.page.getByTestId('curve').count()).toBe(0)
  await open('grow', { childKey: 'noBirth' })
  await phone.see('Add your child’s birthdate to display the matching growth charts.')
  expect(await phone.page.getByTestId('growGraph').count()).toBe(0)
})

test('the shared picture is a light PNG of 360 × 600 points, and is freed once however the preview is left', async () => {
  await open('grow')
  await summary().toContain('9.24')
  const freed = await phone.page.evaluateHandle(() => {
    const addresses: string[] = []
    const revoke = URL.revokeObjectURL
    URL.revokeObjectURL = (address) => {
      addresses.push(address)
      revoke(address)
    }
    return addresses
  })
  const preview = async (leave: () => Promise<unknown>) => {
    await phone.at('share').dblclick()
    const address = await phone.at('sharePreview').getAttribute('src')
    await leave()
    await phone.gone('sharePreview')
    await summary().toContain('9.24')
    // a moment after the page has gone
    await expect.poll(async () => (await freed.jsonValue()).filter((each) => each === address)).toHaveLength(1)
  }
  await preview(back)
  await preview(() => button('Close').dblclick())
  await preview(async () => {
    const [download] = await Promise.all([phone.page.waitForEvent('download'), phone.press('share')])
    expect(download.suggestedFilename()).toBe('Kuvi Baby Growth.png')
    const png = readFileSync(await download.path())
    expect([png.toString('latin1', 1, 4), png.readUInt32BE(16), png.readUInt32BE(20)]).toEqual(['PNG', 720, 1200])
    const [ground, card, curves] = await countPixels(png, [
      [238, 233, 219],
      [254, 251, 248],
      [255, 206, 76],
    ])
    expect(ground).toBeGreaterThan(100_000)
    expect(card).toBeGreaterThan(500_000)
    expect(curves).toBeGreaterThan(1000)
  })
})

const countPixels = (png: Buffer, colors: number[][]) =>
  phone.page.evaluate(
    async ({ bytes, colors }) => {
      const picture = await createImageBitmap(new Blob([Uint8Array.from(atob(bytes), (char) => char.charCodeAt(0))]))
      const canvas = new OffscreenCanvas(picture.width, picture.height).getContext('2d')
      canvas?.drawImage(picture, 0, 0)
      const pixels = new Uint32Array(canvas?.getImageData(0, 0, picture.width, picture.height).data.buffer ?? [])
      const wanted = new Uint32Array(Uint8Array.from(colors.flatMap((color) => [...color, 255])).buffer)
      return [...wanted].map((color) => pixels.filter((pixel) => pixel === color).length)
    },
    { bytes: png.toString('base64'), colors },
  )

test('a milestone is ticked off, also offline, and one recorded twice shows when it was first reached', async () => {
  await open('grow/milestone', { trackTypeKey: 'GROW.MILESTONE' })
  const row = (name: RegExp, checked: boolean) => phone.page.getByRole('checkbox', { checked, name })
  await row(/peekaboo Age 7 months/, true).waitFor()
  await expect.poll(() => rows().count()).toBe(13)
  await button('1 year').click()
  await row(/Waves goodbye/, false).click()
  await sheet().getByText('Waves goodbye').waitFor()
  await phone.installed()
  await phone.page.context().setOffline(true)
  try {
    await save()
    await row(/Waves goodbye Age 11 months/, true).waitFor()
    await expect.poll(() => rows().count()).toBe(23)
  } finally {
    await phone.page.context().setOffline(false)
  }
})

test('Health has a list for each type and asks which to add; the journal has one', async () => {
  await open('medical', { trackGroupKey: 'MEDICAL', trackTypeKey: 'MEDICAL.MEDICINE' })
  await expect.poll(() => rows().first().innerText()).toMatch(/38.4.°C/)
  await phone.press('trackType!item:Vaccine')
  await phone.see('DTaP', 'Hepatitis B', 'Rotavirus', 'A little warm in the evening')
  await button('Add').click()
  await sheet().getByText('Vaccine', { exact: true }).click()
  await phone.page.getByRole('dialog', { name: 'Vaccine' }).getByRole('button', { name: 'Save' }).waitFor()

  await open('parent/note', { childKey: 'parent', trackGroupKey: 'PARENT_NOTE', trackTypeKey: 'PARENT_NOTE' })
  await rows().getByText('We all slept until six.').click()
  await sheet().getByRole('button', { name: 'Delete' }).waitFor()
  await open('notes', { childKey: 'parent' })
  await phone.see('No notes')
})

test('a photo goes from the picker to the album, the lists and its own page', async () => {
  // the first card names a photo outside the app's folders
  await open('album', { trackTypeKey: 'ALBUM' })
  await phone.see('First steps', 'First smile')
  expect(await rows().locator('img').count()).toBe(0)

  await rows().getByText('First smile').click()
  await sheet().getByRole('button', { name: 'Add Photo' }).click()
  const [picker] = await Promise.all([phone.page.waitForEvent('filechooser'), button('Choose From Library').click()])
  await picker.setFiles({ buffer: await phone.page.screenshot(), mimeType: 'image/png', name: 'smile.png' })
  await sheet().locator('img').waitFor()
  await sheet().getByLabel('Saving photo').waitFor({ state: 'detached' })
  await save()
  await rows().locator('img').waitFor()

  await open('notes')
  await rows().filter({ hasText: 'At grandma’s' }).locator('img').waitFor()
  await open('photos')
  await rows().locator('img').click()
  await expect.poll(() => phone.at('fullPhoto').evaluate((image: HTMLImageElement) => image.naturalWidth)).toBe(390)
  expect(await phone.read('photoInfo')).toMatch(/^\w{3} \d+, \d{4} At grandma’s$/)
  const [download] = await Promise.all([phone.page.waitForEvent('download'), phone.press('share')])
  expect(readFileSync(await download.path()).length).toBeGreaterThan(1000)
  await button('Close').dblclick()
  await phone.gone('fullPhoto')
  await expect.poll(() => rows().count()).toBe(1)
})

test.each<[string, Record<string, string>]>([
  ['medical', { trackTypeKey: 'GROW' }],
  ['medical', { trackGroupKey: 'constructor', trackTypeKey: "x' or '1'='1" }],
  ['album', {}],
  ['grow', { childKey: 'parent' }],
  ['notes', { childKey: "mia'; --" }],
])('a link to %s with %o gives an empty page or none', async (page, params) => {
  await open(page, params)
  // a link to a profile that the user doesn't have is dropped
  await (page === 'notes' ? phone.at('item').waitFor() : phone.see('No data'))
})
