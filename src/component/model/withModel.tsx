/** The bridge between models and components: each binding is a hook, and a wrapper that passes what the hook gives. */

import { type ComponentType, useMemo } from 'react'
import type { RootModel } from '~/model/rootModel/RootModel'
import { type ModelEmitter, ModelStatus } from '~/model/util/observable'
import { assignStatic } from '~/platform/ui'
import type { Read } from './read'
import { useRootModel } from './rootModel'
import {
  type ModelSource,
  type NamedRead,
  useModel,
  useModelValue,
  useOnceModelValue,
  type ValueOf,
} from './useModelValue'

export type None = Record<never, never>

/** Functions that get the model first; screens call them without it. */
export type HandlerTable<M> = { readonly [name: string]: (model: M, ...args: never[]) => unknown }
type Handlers<H> = {
  [K in keyof H]: H[K] extends (model: never, ...args: infer A) => infer R ? (...args: A) => R : never
}

/** One property for the value, or a pair that also tells whether it has arrived. */
export interface PropNames<Value extends string = string, Status extends string = string> {
  status?: Status
  value: Value
}
export const allProps = <N extends string>(name: N): PropNames<N, `status_${N}`> => ({
  status: `status_${name}`,
  value: name,
})

export type Passed<Value extends string, Status extends string, V, H> = { [K in Value]: V | null } & {
  [K in Status]: ModelStatus
} & Handlers<H> & {
    rootModel: RootModel | null
  }
/** What a wrapped component takes from outside: all but what the wrapper passes, and what the wrapper reads. */
type Outer<P, Given, Needs> = ComponentType<Omit<P, keyof Given> & Needs>

/** Refuses a component that would misread what it is given; null stands for a value that hasn't arrived. */
export type Takes<P, Given> =
  Pick<Given, keyof P & keyof Given> extends Pick<P, keyof P & keyof Given>
    ? unknown
    : { takes: Pick<Given, keyof P & keyof Given> }

/** Passes a model's live value, the names given, its handlers and the root model. */
export function withModel<
  P extends object,
  M extends ModelEmitter<unknown>,
  Value extends string,
  Status extends string = never,
  Needs = P,
  H = None,
>(
  Component: ComponentType<P>,
  names: Value | PropNames<Value, Status>,
  getModel: ModelSource<Needs, M>['getModel'],
  refetch?: ModelSource<Needs, M>['refetch'],
  handlers?: H & HandlerTable<M>,
): Outer<P, Passed<Value, Status, ValueOf<M>, H>, Partial<Needs>> {
  return wrap(Component, names, { getModel, refetch }, handlers, useModelValue)
}

/** The same with the value as first read, so that a form doesn't change under the user. */
export const withOnceModel: typeof withModel = (Component, names, getModel, refetch, handlers) =>
  wrap(Component, names, { getModel, refetch }, handlers, useOnceModelValue)

function wrap<P extends object, Props, M extends ModelEmitter<unknown>>(
  Component: ComponentType<P>,
  names: string | PropNames,
  source: ModelSource<Props, M>,
  handlers: HandlerTable<M> | undefined,
  useValue: typeof useModelValue,
) {
  const { status, value: valueName } = typeof names === 'string' ? { value: names, status: undefined } : names
  function WithModel(props: object) {
    // a component may have properties of these names
    const { isLoading, error, retry, loaded, ...given } = useBound(
      valueName,
      props as Props,
      source,
      handlers,
      useValue,
    )
    return (
      <Component
        {...(props as P)}
        {...given}
        {...(status && { [status]: isLoading ? ModelStatus.LOADING : ModelStatus.LOADED })}
      />
    )
  }
  return assignStatic(WithModel, Component)
}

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

interface Rules<Needs, M, H, Status extends string> extends Pick<ModelSource<Needs, M>, 'refetch'> {
  handlers?: H & HandlerTable<M>
  /** Wrapped components also get the status, under this name. */
  status?: Status
}

/** A model's hook and wrapper. The hook gives the value by name, its `Read`, the handlers and the root model. */
export function bindModel<
  Name extends string,
  Needs extends object,
  M extends ModelEmitter<unknown>,
  H = None,
  Status extends string = never,
>(
  name: Name,
  getModel: (props: Needs, rootModel: RootModel) => M | null | undefined,
  { handlers, refetch, status }: Rules<Needs, M, H, Status> = {},
) {
  type Value = ValueOf<M>
  const source = { getModel, refetch }

  const hook = (...[props]: None extends Needs ? [props?: Needs] : [props: Needs]) =>
    useBound(name, (props ?? {}) as Needs, source, handlers) as Passed<Name, never, Value, H> & NamedRead<Name, Value>

  function withBound<P extends object, N extends string = Name>(
    Component: ComponentType<P> & Takes<P, Passed<N, Status, Value, H>>,
    as?: N,
  ): Outer<P, Passed<N, Status, Value, H>, Needs> {
    return wrap<P, Needs, M>(
      Component,
      { value: as ?? name, ...(status && { status }) },
      source,
      handlers,
      useModelValue,
    )
  }

  return [hook, withBound] as const
}

/** What every model hook and every wrapper is made of. */
export function useBound<Needs, M extends ModelEmitter<unknown>>(
  name: string,
  props: Needs,
  source: ModelSource<Needs, M>,
  handlers?: HandlerTable<M>,
  useValue = useModelValue,
): Read & { rootModel: RootModel | null } {
  const { model, families } = useModel(props, source)
  const read: Read = useValue(name, model)
  // a family that can't be opened has no models that could say so
  const { error, retry } = model ? read : families
  const rootModel = useRootModel()
  const bound = useHandlers(model, handlers)
  return useMemo(() => ({ ...bound, ...read, error, retry, rootModel }), [bound, read, error, retry, rootModel])
}
