import { useCallback, useEffect, useMemo, useRef, useState, useSyncExternalStore } from 'react'
import { named } from '~/client/log'
import type { RootModel } from '~/model/rootModel/RootModel'
import type { UserModel } from '~/model/userModel/UserModel'
import { lackOf, type ModelEmitter } from '~/model/util/observable'
import type { Maybe } from '~/util/maybe'
import { toError } from '~/util/toError'
import type { Read } from './read'
import { useRootModel } from './rootModel'

const log = named('component/model')

/** The value under a name of the caller's choice, null until it is there, and how reading it stands. */
export type NamedRead<Name extends string, T> = { readonly [K in Name]: T | null } & Read<{ readonly [K in Name]: T }>

/** Follows any model. Draws again only when the model hands out another object, or fails. */
export function useModelValue<const Name extends string, T>(
  name: Name,
  model: Maybe<ModelEmitter<T>>,
): NamedRead<Name, T> {
  const subscribe = useCallback((redraw: () => void) => (model ? follow(model, redraw) : () => undefined), [model])
  const getValue = () => model?.getVal()
  const getError = () => model?.getError()
  const value = useSyncExternalStore(subscribe, getValue, getValue)
  const error = useSyncExternalStore(subscribe, getError, getError)
  return useNamedRead(
    name,
    value,
    error,
    useCallback(() => model?.retry(), [model]),
  )
}

function useNamedRead<Name extends string, T>(
  name: Name,
  answer: T | undefined,
  error: Error | undefined,
  retry: () => void,
) {
  return useMemo(() => {
    const lack = lackOf(answer as object | undefined)
    // an empty list from a store that isn't whole is no answer yet: "never" would be a statement
    const value = lack && Array.isArray(answer) && answer.length === 0 ? undefined : answer
    const isLoading = value === undefined
    const values = { [name]: value ?? null }
    return {
      ...values,
      isLoading,
      error: error ?? null,
      retry,
      loaded: isLoading ? null : values,
      isPartial: lack === 'past' || value !== answer,
    } as NamedRead<Name, T>
  }, [name, answer, error, retry])
}

/**
 * A model without listeners forgets its value. When one screen takes the place of another, the new one listens a moment after
 * the old one has stopped: leaving at once would make it ask the database again and flash empty.
 */
function follow<T>(model: ModelEmitter<T>, redraw: () => void): () => void {
  const offz = [model.onError(redraw), model.onValue(redraw)]
  return () => {
    for (const off of offz) queueMicrotask(off)
  }
}

/** A model's value as of its first answer, whatever comes later. */
export function useOnceModelValue<const Name extends string, T>(
  name: Name,
  model: Maybe<ModelEmitter<T>>,
): NamedRead<Name, T> {
  return useOnce(name, model, (source) => source.get())
}

/** What `ask` answers for the source, e.g. something put together from several models. */
export function useOnce<const Name extends string, S, T>(
  name: Name,
  source: Maybe<S>,
  ask: (source: S) => Promise<T>,
): NamedRead<Name, T> {
  const { value, error, retry } = useAnswer(source, ask)
  return useNamedRead(name, value, error, retry)
}

/** Asks once for each source, and again on `retry` after a failure. */
function useAnswer<S, T>(source: Maybe<S>, ask: (source: S) => Promise<T>) {
  const latest = useRef(ask)
  latest.current = ask
  const [answer, setAnswer] = useState<{ source: S; value?: T; error?: Error }>()
  const [attempt, setAttempt] = useState(0)
  // biome-ignore lint/correctness/useExhaustiveDependencies: each attempt asks anew
  useEffect(() => {
    if (!source) return
    let gone = false
    latest.current(source).then(
      (value) => gone || setAnswer({ source, value }),
      (error) => gone || setAnswer({ source, error: toError(error) }),
    )
    return () => {
      gone = true
    }
  }, [source, attempt])
  const { value, error } = (answer?.source === source && answer) || {}
  const retry = useCallback(() => error && setAttempt((count) => count + 1), [error])
  return { value, error, retry }
}

/** Where a screen's model comes from, given its properties. Nothing while a property that names it is missing. */
export interface ModelSource<Props, M> {
  getModel(props: Props, rootModel: RootModel): Maybe<M>
  /** Whether changed properties ask for another model. */
  refetch?: (next: Props, prev: Props) => boolean
}

/**
 * The model, kept until the root model, the user's families or the source's own rule say otherwise. `families` is what a missing
 * model may be waiting for.
 */
export function useModel<Props, M>(
  props: Props,
  { getModel, refetch }: ModelSource<Props, M>,
): { model: M | null; families: Read } {
  const rootModel = useRootModel()
  // a family may open after the screen that asks for it, and close under it
  const families = useModelValue('familyKeyz', rootModel?.user().familyKeyz())
  const { familyKeyz } = families
  const kept = useRef<{ props: Props; rootModel: RootModel | null; familyKeyz: unknown; model: M | null }>(null)
  const last = kept.current
  const stays =
    last?.model && last.rootModel === rootModel && last.familyKeyz === familyKeyz && !refetch?.(props, last.props)
  const model = stays ? last.model : rootModel ? (getModel(props, rootModel) ?? null) : null
  kept.current = { props, rootModel, familyKeyz, model }
  return { model, families }
}

export type ValueOf<M> = M extends ModelEmitter<infer V> ? V : never

/** The value of any model of the signed-in user, for which the function may have to wait. */
export function useUserModelValue<M extends ModelEmitter<unknown>>(
  getModel: (user: UserModel) => M | Promise<M>,
): NamedRead<'value', ValueOf<M>> & { model: M | null } {
  const {
    value: model = null,
    error,
    retry,
  } = useAnswer(useRootModel(), async (rootModel) => getModel(rootModel.user()))
  useEffect(() => {
    if (error) log.warn('useUserModelValue', error)
  }, [error])
  const read = useModelValue('value', model) as NamedRead<'value', ValueOf<M>>
  return { ...read, ...(error && { error, retry }), model }
}
