import { expect, test } from 'vitest'
import type { DatabaseReference, SnapshotHandler } from '~/platform'
import { externallyResolveablePromise } from '~/util/async'
import { ModelKeyzModel, ModelzModel } from './modelz'

const settled = () => new Promise((resolve) => setTimeout(resolve, 5))

/** A place in the database whose keys are set by hand. */
function keyzRef() {
  let keyz: string[] | undefined
  let handler: SnapshotHandler | undefined
  const snapshot = () =>
    ({ forEach: (fn: (child: object) => unknown) => keyz?.forEach((key) => void fn({ key })) }) as never
  const ref = {
    on: (_: string, next: SnapshotHandler) => {
      handler = next
      if (keyz) next(snapshot())
    },
    off: () => (handler = undefined),
  }
  return {
    ref: Object.assign(ref, { ref }) as DatabaseReference,
    set(...next: string[]) {
      keyz = next
      handler?.(snapshot())
    },
  }
}

class Family {
  closed: (boolean | undefined)[] = []
  readonly key: string
  constructor(key: string) {
    this.key = key
  }
  async close(clear?: boolean): Promise<void> {
    this.closed.push(clear)
  }
}

function setup() {
  const keyz = keyzRef()
  const opened: Family[] = []
  const slow = externallyResolveablePromise<Family>()
  class Item extends ModelzModel.ModelzItemModel<Family> {
    readonly key: string
    constructor(key: string) {
      super()
      this.key = key
    }
    protected override async openModel(): Promise<Family> {
      const family = new Family(this.key)
      opened.push(family)
      return this.key === 'slow' ? slow : family
    }
  }
  class Families extends ModelzModel<Family> {
    protected override modelzItemModel(key: string): Item {
      return new Item(key)
    }
  }
  return { keyz, opened, slow, familyz: new Families(new ModelzModel.ModelzKeyzModel(keyz.ref)) }
}

test('no family gives an empty map, and each family is opened once, however often somebody asks', async () => {
  const { familyz, keyz, opened } = setup()
  keyz.set()
  expect(Object.keys(await familyz.get())).toEqual([])
  keyz.set('b', 'a')
  expect(Object.keys(await familyz.get())).toEqual(['b', 'a'])
  expect(await new ModelKeyzModel(familyz).get()).toEqual(['a', 'b'])
  expect((await familyz.get()).a).toBe(opened[1])
  expect(opened).toHaveLength(2)
})

test('a family that leaves the list is closed and its data go', async () => {
  const { familyz, keyz, opened } = setup()
  keyz.set('a', 'b')
  const seen: string[] = []
  familyz.onValue((value) => seen.push(Object.keys(value).join()))
  await settled()
  keyz.set('b')
  await settled()
  expect(seen).toEqual(['a,b', 'b'])
  expect(opened.map(({ closed }) => closed)).toEqual([[true], []])
})

test('a family that opens only after the map was closed is closed and never shown', async () => {
  const { familyz, keyz, slow } = setup()
  keyz.set('slow')
  const seen: object[] = []
  familyz.onValue((value) => seen.push(value))
  await settled()
  const closing = Promise.all([familyz.close(false), familyz.close(false)])
  const family = new Family('slow')
  slow.resolve(family)
  await closing
  await settled()
  expect([seen, family.closed]).toEqual([[], [false]])
})
