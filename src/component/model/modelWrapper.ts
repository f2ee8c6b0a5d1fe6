import type { ComponentType } from 'react'
import type { LocalStorageMapModel } from '~/model/util'
import { type ModelEmitter, ModelStatus } from '~/model/util/observable'
import { wrapperOf } from '~/platform/ui'
import { type HandlerTable, type ModelRead, modelHook, type None, settingsHook } from './modelHook'
import type { Read } from './read'
import { type ModelSource, useModelValue, useOnceModelValue } from './useModelValue'

/** Makes a wrapper from a model's hook. The wrapper's second argument is another name for the value. */
export function modelWrapper<
  Needs extends object,
  Given extends Read,
  Name extends string,
  Status extends string = never,
>(useRead: (props?: Needs) => Given, names: Name | PropNames<Name, Status>) {
  const { status, value: name }: PropNames = typeof names === 'string' ? { value: names } : names
  return <P extends object, As extends string = Name>(
    Component: ComponentType<P> & Takes<P, Passed<Given, Name, As, Status>>,
    as?: As,
  ) =>
    wrapperOf((props: Needs) => {
      const read = useRead(props) as Read as Read & { [name: string]: unknown }
      // a component may have properties of these names
      const {
        isLoading,
        error,
        retry,
        loaded,
        isPartial,
        [name]: value,
        [`onChange_${name}`]: onChange,
        ...others
      } = read
      return {
        ...others,
        [as ?? name]: value,
        ...(onChange !== undefined && { [`onChange_${as ?? name}`]: onChange }),
        ...(status && { [status]: isLoading ? ModelStatus.LOADING : ModelStatus.LOADED }),
      } as Passed<Given, Name, As, Status>
    })<P>(Component)
}

/** Passes any model's live value. */
export function withModel<
  P extends object,
  M extends ModelEmitter<unknown>,
  Name extends string,
  Status extends string = never,
  Needs extends object = P,
  H = None,
>(
  Component: ComponentType<P>,
  names: Name | PropNames<Name, Status>,
  getModel: ModelSource<Needs, M>['getModel'],
  refetch?: ModelSource<Needs, M>['refetch'],
  handlers?: H & HandlerTable<M>,
  useValue = useModelValue,
) {
  const name = typeof names === 'string' ? names : names.value
  const useRead = modelHook<Name, Needs, M, H>(name, getModel, { handlers, refetch, useValue })
  return modelWrapper(useRead as (props?: Partial<Needs>) => ModelRead<Name, M, H>, names)<P>(Component as never)
}

/** The same with the value as first read, so that a form doesn't change under the user. */
export const withOnceModel: typeof withModel = (Component, names, getModel, refetch, handlers) =>
  withModel(Component, names, getModel, refetch, handlers, useOnceModelValue)

/** Passes a map of settings and the function that changes it. */
export function withConfigModel<P extends object, C extends object, Name extends string, Needs extends object = None>(
  Component: ComponentType<P>,
  name: Name,
  getModel: ModelSource<Needs, LocalStorageMapModel<C>>['getModel'],
  refetch?: ModelSource<Needs, LocalStorageMapModel<C>>['refetch'],
) {
  const useRead = settingsHook<Name, Needs, C>(name, getModel, refetch)
  return modelWrapper(useRead as (props?: Needs) => ReturnType<typeof useRead>, name)<P>(Component as never)
}

/** One property for the value, or a pair that also tells whether it has arrived. */
export interface PropNames<Value extends string = string, Status extends string = string> {
  status?: Status
  value: Value
}
export function allProps<Name extends string>(name: Name): PropNames<Name, `status_${Name}`> {
  return { status: `status_${name}`, value: name }
}

/** What a model's hook gives, without how the reading stands. */
type Passed<Given, Name extends string, As extends string, Status extends string> = {
  [K in Exclude<keyof Given, keyof Read> as K extends Name
    ? As
    : K extends `onChange_${Name}`
      ? `onChange_${As}`
      : K]: Given[K]
} & { [K in Status]: ModelStatus }

/** Refuses a component that would misread what it is given; null stands for a value that hasn't arrived. */
type Takes<P, Given> =
  Pick<Given, keyof P & keyof Given> extends Pick<P, keyof P & keyof Given>
    ? unknown
    : { takes: Pick<Given, keyof P & keyof Given> }
