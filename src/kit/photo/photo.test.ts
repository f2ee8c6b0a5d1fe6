import { expect, test } from 'vitest'
import type { Photo } from '~/commons/types'
import { fitImage } from './fitImage'
import { settleUpload } from './settleUpload'

const size = (text: string) => {
  const [width = 0, height = 0] = text.split('x').map(Number)
  return { width, height }
}
test.each([
  ['4000x3000', 200, '200x150'],
  ['100x80', 200, '100x80'],
  ['1000x2000', 200, '100x200'],
  ['2048x512', {}, '1024x256'],
  ['300x300', { height: 150 }, '150x150'],
])('%s in %j is %s', (given, bound, expected) => {
  expect(fitImage(size(given), bound)).toEqual(size(expected))
})

const wh = { width: 40, height: 30 }
const uploading: Photo = { uri: 'new', uploading: true }
test.each([
  ['is saved when it is done', uploading, { uri: 'new', status: 'done', wh }, { uri: 'new', wh }],
  ['waits', uploading, { uri: 'new', status: 'upload' }, undefined],
  ['fails', uploading, { uri: 'new', status: 'error' }, { ...uploading, error: true }],
  ['fails when it is no picture', uploading, { uri: 'new', status: 'invalid' }, { ...uploading, error: true }],
  ['fails once', { ...uploading, error: true }, { uri: 'new', status: 'error' }, undefined],
  ['may be done after all', { ...uploading, error: true }, { uri: 'new', status: 'done', wh }, { uri: 'new', wh }],
  ['takes no late report on the one it replaced', uploading, { uri: 'old', status: 'done', wh }, undefined],
  ['that was saved stays as it is', { uri: 'new', wh }, { uri: 'new', status: 'error' }, undefined],
])('a photo %s', (_, photo, info, expected) => {
  expect(settleUpload(photo, info)).toEqual(expected)
})
