import { expect, test } from 'vitest'
import { areApart } from '../server/realtime/request'
import { random } from '../server/testing/random'
import { put } from '../src/platform/firebase/value'
import { range } from '../src/util/list'
import { type MaybeValue, valueAt } from '../src/util/treeValue'
import { Writes } from './Writes'

const set = (tree: MaybeValue, path: string, value: MaybeValue) => put(tree, path.split('/'), value, new Set())

test('writes read like a tree in which each was made, and as few of them make the same one', () => {
  const next = random(7)
  const anyKey = () => 'abc'.charAt(next(3))
  // plain values lie three deep, so that none gives way to a branch
  const anyValue = (depth: number): MaybeValue =>
    next(3) === 0 ? null : depth === 3 ? next(9) : put(null, [anyKey()], anyValue(depth + 1), new Set())
  const anyChange = (): [string, MaybeValue] => {
    const keys = range(1 + next(3)).map(anyKey)
    return [keys.join('/'), anyValue(keys.length)]
  }
  const make = (tree: MaybeValue, changes: [string, MaybeValue][]) =>
    changes.reduce((made, [path, value]) => set(made, path, value), tree)
  for (const _ of range(3000)) {
    const before = make(null, range(6).map(anyChange))
    const changes = range(6).map(anyChange)
    const writes = new Writes()
    for (const [path, value] of changes) writes.put(path, value)
    const after = make(before, changes)
    const [path] = anyChange()
    const seen = writes.over(path, () => valueAt(before, path.split('/')))
    expect([changes, path, seen]).toEqual([changes, path, valueAt(after, path.split('/'))])
    expect(make(before, writes.all())).toEqual(after)
    expect(areApart(writes.all().map(([each]) => each))).toBe(true)
  }
})
