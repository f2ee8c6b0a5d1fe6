import { expect, test } from 'vitest'
import { standard, toVersionBlock } from './versionBlock'

const check = (name: string, record: unknown, expected: unknown) =>
  test(name, () => expect(toVersionBlock(record, 8)).toEqual(expected))
check(
  'too old',
  { minVersionCode: 9, title: 'Please upgrade', body: '' },
  { title: 'Please upgrade', body: standard.body },
)
check('just new enough', { minVersionCode: 8 }, undefined)
check('no record', null, undefined)
check('unreadable', { minVersionCode: '9' }, undefined)
