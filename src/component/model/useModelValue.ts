import { useCallback, useEffect, useRef, useState, useSyncExternalStore } from 'react'
import { named } from '~/client/log'
import type { RootModel } from '~/model/rootModel/RootModel'
import type { UserModel } from '~/model/userModel/UserModel'
import type { ModelEmitter } from '~/model/util/observable'
import type { Maybe } from '~/util/maybe'
import { useRootModel } from './rootModel'

const log = named('component/model')

/** A model's current value, undefined before the first one. Draws again only when the model hands out another object. */
export function useModelValue<T>(model: Maybe<ModelEmitter<T>>): T | undefined {
  const subscribe = useCallback((redraw: () => void) => (model ? follow(model, redraw) : () => undefined), [model])
  const current = () => model?.getVal()
  return useSyncExternalStore(subscribe, current, current)
}

/**
 * A model without listeners forgets its value. When one screen takes the place of another, the new one listens a moment after
 * the old one has stopped: leaving at once would make it ask the database again and flash empty.
 */
function follow<T>(model: ModelEmitter<T>, redraw: () => void): () => void {
  const off = model.onValue(redraw)
  return () => queueMicrotask(off)
}

/** A model's value as of its first answer, whatever comes later. */
export function useOnceModelValue<T>(model: Maybe<ModelEmitter<T>>): T | undefined {
  const [read, setRead] = useState<{ model: ModelEmitter<T>; value: T }>()
  useEffect(() => {
    if (!model) return
    let gone = false
    model.get().then(
      (value) => gone || setRead({ model, value }),
      // the model has logged it, and its screen goes on waiting
      () => undefined,
    )
    return () => {
      gone = true
    }
  }, [model])
  return read && read.model === model ? read.value : undefined
}

/** Where a screen's model comes from, given its properties. Nothing while a property that names it is missing. */
export interface ModelSource<Props, M> {
  getModel(props: Props, rootModel: RootModel): Maybe<M>
  /** Whether changed properties ask for another model. */
  refetch?: (next: Props, prev: Props) => boolean
}

/** The model, kept until the root model, the user's families or the source's own rule say otherwise. */
export function useModel<Props, M>(props: Props, { getModel, refetch }: ModelSource<Props, M>): M | null {
  const rootModel = useRootModel()
  // a family may open after the screen that asks for it, and close under it
  const familyKeyz = useModelValue(rootModel?.user().familyKeyz())
  const kept = useRef<{ props: Props; rootModel: RootModel | null; familyKeyz: unknown; model: M | null }>(null)
  const last = kept.current
  const stays =
    last?.model && last.rootModel === rootModel && last.familyKeyz === familyKeyz && !refetch?.(props, last.props)
  const model = stays ? last.model : rootModel ? (getModel(props, rootModel) ?? null) : null
  kept.current = { props, rootModel, familyKeyz, model }
  return model
}

export type ValueOf<M> = M extends ModelEmitter<infer V> ? V : never

/** The value of any model of the signed-in user, for which the function may have to wait. */
export function useUserModelValue<M extends ModelEmitter<unknown>>(
  getModel: (user: UserModel) => M | Promise<M>,
): { value: ValueOf<M> | null; isLoading: boolean; model: M | null } {
  const rootModel = useRootModel()
  const latest = useRef(getModel)
  latest.current = getModel
  const [got, setGot] = useState<{ rootModel: RootModel; model: M }>()
  useEffect(() => {
    if (!rootModel) return
    let gone = false
    const load = async () => latest.current(rootModel.user())
    load().then(
      (model) => gone || setGot({ rootModel, model }),
      // goes on loading, without a model
      (error) => log.warn('useUserModelValue', error),
    )
    return () => {
      gone = true
    }
  }, [rootModel])
  const model = got && got.rootModel === rootModel ? got.model : null
  const value = useModelValue(model) as ValueOf<M> | undefined
  return { value: value ?? null, isLoading: value === undefined, model }
}
