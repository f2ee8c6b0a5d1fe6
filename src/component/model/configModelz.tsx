/** The user's settings on this device. Each comes with `onChange_<name>`, which changes some entries and removes those set to null. */

import type { ComponentType } from 'react'
import type { RootModel } from '~/model/rootModel/RootModel'
import type { UserModel } from '~/model/userModel/UserModel'
import type { LocalStorageMapModel } from '~/model/util'
import { assignStatic } from '~/platform/ui'
import type { ModelSource, NamedRead } from './useModelValue'
import { type None, type Takes, useBound } from './withModel'

type Pairs<C> = { [K in keyof C]?: C[K] | null }
export type ConfigProps<Name extends string, C> = { [K in Name]: C | null } & {
  [K in Name as `onChange_${K}`]: (patch: Pairs<C>) => Promise<Partial<C>>
} & { rootModel: RootModel | null }

const handlersOf = <C extends object>(name: string) => ({
  [`onChange_${name}`]: (model: LocalStorageMapModel<C>, patch: Pairs<C>) => model.setItemz(patch),
})

/** Passes a map of settings and the function that changes it. */
export function withConfigModel<P extends object, C extends object, Name extends string, Needs extends object = None>(
  Component: ComponentType<P> & Takes<P, ConfigProps<Name, C>>,
  name: Name,
  getModel: ModelSource<Needs, LocalStorageMapModel<C>>['getModel'],
  refetch?: ModelSource<Needs, LocalStorageMapModel<C>>['refetch'],
): ComponentType<Omit<P, keyof ConfigProps<Name, C>> & Needs> {
  const source = { getModel, refetch }
  const handlers = handlersOf<C>(name)
  const Inner = Component as ComponentType<object>
  function WithConfigModel(props: Omit<P, keyof ConfigProps<Name, C>> & Needs) {
    const { isLoading, error, retry, loaded, ...given } = useBound<Needs, LocalStorageMapModel<C>>(
      name,
      props,
      source,
      handlers,
    )
    return <Inner {...props} {...given} />
  }
  return assignStatic(WithConfigModel, Component)
}

function ofUser<const Name extends string, C extends object>(
  name: Name,
  pick: (user: UserModel) => LocalStorageMapModel<C>,
) {
  const source = { getModel: (_: object, rootModel: RootModel) => pick(rootModel.user()) }

  const handlers = handlersOf<C>(name)

  const hook = () => useBound(name, source, source, handlers) as ConfigProps<Name, C> & NamedRead<Name, C>
  const withBound = <P extends object, N extends string = Name>(
    Component: ComponentType<P> & Takes<P, ConfigProps<N, C>>,
    as?: N,
  ) => withConfigModel<P, C, N>(Component, (as ?? name) as N, source.getModel)

  return [hook, withBound] as const
}

export const [useLocalActivityConfig, withLocalActivityConfig] = ofUser('localActivityConfig', (user) =>
  user.localActivityConfig(),
)
export const [useLocalConfig, withLocalConfig] = ofUser('localConfig', (user) => user.localConfig())
export const [useLocalHistoryConfig, withLocalHistoryConfig] = ofUser('localHistoryConfig', (user) =>
  user.localHistoryConfig(),
)
export const [useLocalPregnancyConfig, withLocalPregnancyConfig] = ofUser('localPregnancyConfig', (user) =>
  user.localPregnancyConfig(),
)
export const [useLocalWatchConfig, withLocalWatchConfig] = ofUser('localWatchConfig', (user) => user.localWatchConfig())
