/** The user's settings on this device. Each comes with `onChange_<name>`, which changes some entries and removes those set to null. */
import { type ComponentType, useCallback, useMemo } from 'react'
import type { RootModel } from '~/model/rootModel/RootModel'
import type { UserModel } from '~/model/userModel/UserModel'
import type { LocalStorageMapModel } from '~/model/util'
import { assignStatic } from '~/platform/ui'
import { useRootModel } from './rootModel'
import { type ModelSource, useModel, useModelValue } from './useModelValue'
import type { None, Takes } from './withModel'

type Pairs<C> = { [K in keyof C]?: C[K] | null }
export type ConfigProps<Name extends string, C> = { [K in Name]: C | null } & {
  [K in Name as `onChange_${K}`]: (patch: Pairs<C>) => Promise<Partial<C>>
} & { rootModel: RootModel | null }

function useConfig<Needs, C extends object>(
  name: string,
  props: Needs,
  source: ModelSource<Needs, LocalStorageMapModel<C>>,
) {
  const model = useModel(props, source)
  const value = useModelValue(model)
  const rootModel = useRootModel()
  const onChange = useCallback(
    async (patch: Pairs<C>) => {
      // doing nothing would look like success
      if (!model) throw new Error(`onChange_${name}: the settings aren't open`)
      return model.setItemz(patch)
    },
    [model, name],
  )
  return useMemo(
    () => ({ [name]: value ?? null, [`onChange_${name}`]: onChange, isLoading: value === undefined, rootModel }),
    [name, onChange, rootModel, value],
  )
}

/** Passes a map of settings and the function that changes it. */
export function withConfigModel<P extends object, C extends object, Name extends string, Needs extends object = None>(
  Component: ComponentType<P> & Takes<P, ConfigProps<Name, C>>,
  name: Name,
  getModel: ModelSource<Needs, LocalStorageMapModel<C>>['getModel'],
  refetch?: ModelSource<Needs, LocalStorageMapModel<C>>['refetch'],
): ComponentType<Omit<P, keyof ConfigProps<Name, C>> & Needs> {
  const source = { getModel, refetch }
  const Inner: ComponentType<P> = Component
  function WithConfigModel(props: Omit<P, keyof ConfigProps<Name, C>> & Needs) {
    const { isLoading, ...given } = useConfig(name, props as Needs, source)
    return <Inner {...(props as unknown as P)} {...given} />
  }
  return assignStatic(WithConfigModel, Component)
}

function ofUser<const Name extends string, C extends object>(
  name: Name,
  pick: (user: UserModel) => LocalStorageMapModel<C>,
) {
  const source = { getModel: (_: object, rootModel: RootModel) => pick(rootModel.user()) }

  const hook = () => useConfig(name, source, source) as unknown as ConfigProps<Name, C> & { isLoading: boolean }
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
