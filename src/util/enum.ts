import { assert } from './assert'
import { type Dict, dict } from './value'

/** One item of a catalogue. Its attributes become fields, and it registers itself under its key when it is made. */
export class EnumItem {
  readonly key: string
  constructor(key: string, attributes?: object) {
    this.key = key
    if (attributes) Object.assign(this, attributes)
  }
}

export type EnumKey = string | { readonly [key: string]: object }

export interface EnumOf<I> {
  /** In the order of the key list, whatever the order in which the items were made. */
  readonly all: readonly I[]
  readonly allKeyz: readonly string[]
  /** Without prototype, so that a key like "constructor" finds nothing. */
  readonly byKey: { readonly [key: string]: I | undefined }
}

type RegisteringClass = new (key: string, attributes?: object) => EnumItem

const parse = (key: EnumKey): [string, object | undefined] => {
  if (typeof key === 'string') return [key, undefined]
  const entry = Object.entries(key)[0]
  assert(entry, 'enum key expected')
  return entry
}

function collector<I extends EnumItem>(keys: readonly EnumKey[], Base: RegisteringClass = EnumItem) {
  const attributesByKey = new Map(keys.map(parse))
  const byKey: Dict<I | undefined> = dict()
  class RegisteredItem extends Base {
    constructor(key: string, attributes?: object) {
      assert(attributesByKey.has(key), `unknown enum key '${key}'`)
      super(key, { ...attributesByKey.get(key), ...attributes })
      byKey[key] = this as unknown as I
    }
  }
  const allKeyz = [...attributesByKey.keys()]
  return {
    RegisteredItem,
    allKeyz,
    attributesByKey,
    result: {
      allKeyz,
      byKey,
      get all() {
        return allKeyz.map((key) => {
          const item = byKey[key]
          assert(item, `enum item '${key}' was never made`)
          return item
        })
      },
    } satisfies EnumOf<I>,
  }
}

/** Caches the list once all items exist, and fails at load when one is missing. */
function finish<I>(result: EnumOf<I>): EnumOf<I> {
  return { all: result.all, allKeyz: result.allKeyz, byKey: result.byKey }
}

function of<I extends EnumItem>(keys: readonly EnumKey[], build: (ItemBase: typeof EnumItem) => unknown): EnumOf<I> {
  const { RegisteredItem, result } = collector<I>(keys)
  build(RegisteredItem as typeof EnumItem)
  return finish(result)
}

const pending = new WeakMap<object, { make(Item: RegisteringClass): EnumOf<EnumItem> }>()

/** First half of the two-step form: an item base over the keys, to derive an item class from. */
function createEnumItemClass<B extends new (key: string, attributes?: object) => EnumItem>(
  keys: readonly EnumKey[],
  Base: B,
): B {
  const { RegisteredItem, allKeyz, result } = collector<EnumItem>(keys, Base)
  pending.set(RegisteredItem, {
    make(Item) {
      for (const key of allKeyz) if (!result.byKey[key]) new Item(key)
      return finish(result)
    },
  })
  return RegisteredItem as B
}

/** Second half: makes one item per key that has none yet, and gives the enumeration. */
function fromEnumItemClass<I extends EnumItem>(ItemClass: new (key: string, attributes?: object) => I): EnumOf<I> {
  for (let Base: object | null = ItemClass; Base; Base = Object.getPrototypeOf(Base)) {
    const found = pending.get(Base)
    if (found) return found.make(ItemClass) as EnumOf<I>
  }
  throw new Error('fromEnumItemClass needs a class made by createEnumItemClass')
}

export const Enum = { of, createEnumItemClass, fromEnumItemClass, EnumItem }
