import { useMemo } from 'react'
import type { RootModel } from '~/model/rootModel/RootModel'
import type { LocalStorageMapModel } from '~/model/util'
import type { ModelEmitter } from '~/model/util/observable'
import { useRootModel } from './rootModel'
import { type ModelSource, type NamedRead, useModel, useModelValue, type ValueOf } from './useModelValue'

export type None = Record<never, never>

/** Functions that get the model first; screens call them without it. */
export type HandlerTable<M> = { readonly [name: string]: (model: M, ...args: never[]) => unknown }
type Handlers<H> = {
  [K in keyof H]: H[K] extends (model: never, ...args: infer A) => infer R ? (...args: A) => R : never
}

export type ModelRead<Name extends string, M, H> = NamedRead<Name, ValueOf<M>> &
  Handlers<H> & { rootModel: RootModel | null }

interface Rules<Needs, M, H> extends Pick<ModelSource<Needs, M>, 'refetch'> {
  handlers?: H & HandlerTable<M>
  /** How the model is read, if not live. */
  useValue?: typeof useModelValue
}

/** Makes a model's hook, which gives the value by name, how reading it stands, the handlers and the root model. */
export function modelHook<Name extends string, Needs extends object, M extends ModelEmitter<unknown>, H = None>(
  name: Name,
  getModel: ModelSource<Needs, M>['getModel'],
  { handlers, refetch, useValue = useModelValue }: Rules<Needs, M, H> = {},
) {
  const source = { getModel, refetch }
  return (...[props]: None extends Needs ? [props?: Needs] : [props: Needs]) => {
    const { model, families } = useModel((props ?? {}) as Needs, source)
    const read = useValue(name, model)
    // a family that can't be opened has no models that could say so
    const { error, retry } = model ? read : families
    const rootModel = useRootModel()
    const bound = useHandlers(model, handlers)
    return useMemo(
      () => ({ ...bound, ...read, error, retry, rootModel }),
      [bound, read, error, retry, rootModel],
    ) as ModelRead<Name, M, H>
  }
}

/** The same for a map of settings, with `onChange_<name>`, which changes some entries and removes those set to null. */
export const settingsHook = <Name extends string, Needs extends object, C extends object>(
  name: Name,
  getModel: ModelSource<Needs, LocalStorageMapModel<C>>['getModel'],
  refetch?: ModelSource<Needs, LocalStorageMapModel<C>>['refetch'],
) =>
  modelHook(name, getModel, {
    refetch,
    handlers: {
      [`onChange_${name}`]: (model: LocalStorageMapModel<C>, patch: Patch<C>) => model.setItemz(patch),
    } as { [K in `onChange_${Name}`]: (model: LocalStorageMapModel<C>, patch: Patch<C>) => Promise<Partial<C>> },
  })
type Patch<C> = { [K in keyof C]?: C[K] | null }

/** The same functions for as long as the model stays. */
function useHandlers<M>(model: M | null, table: HandlerTable<M> | undefined): object {
  return useMemo(() => {
    const bind =
      (name: string, handler: (model: M, ...args: never[]) => unknown) =>
      (...args: never[]) => {
        // doing nothing would look like success
        if (!model) return Promise.reject(new Error(`${name}: the data it changes isn't open`))
        return handler(model, ...args)
      }
    return Object.fromEntries(Object.entries(table ?? {}).map(([name, handler]) => [name, bind(name, handler)]))
  }, [model, table])
}
