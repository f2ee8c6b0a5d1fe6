import { type ComponentType, useCallback, useRef, useState } from 'react'
import { useNow } from './useNow'

/** Gives a wrapper the name and the static members of what it wraps, e.g. a screen's `navigationOptions`. */
export function assignStatic<W extends object>(wrapper: W, Component: object): W {
  for (const name of Object.getOwnPropertyNames(Component)) {
    if (!own.has(name)) Object.defineProperty(wrapper, name, Object.getOwnPropertyDescriptor(Component, name) ?? {})
  }
  const { displayName, name } = Component as { displayName?: string; name?: string }
  return Object.assign(wrapper, { displayName: displayName ?? name })
}

/** What makes a component itself: copied, these would turn the wrapper into the wrapped one. */
const own = new Set(
  '$$typeof _init _payload arguments caller childContextTypes compare contextType contextTypes defaultProps displayName getDerivedStateFromError getDerivedStateFromProps length name propTypes prototype render type'.split(
    ' ',
  ),
)

/** Makes a wrapper from a hook, which reads the properties given from outside. What it gives, the wrapped component gets. */
export const wrapperOf =
  <Given extends object, Needs extends object = object>(useGiven: (props: Needs) => Given) =>
  <P extends object>(Component: ComponentType<P>): ComponentType<Omit<P, keyof Given> & Needs> => {
    const Wrapper = (props: Omit<P, keyof Given> & Needs) => (
      <Component {...(props as unknown as P)} {...useGiven(props)} />
    )
    return assignStatic(Wrapper, Component)
  }

type Setters<S> = { [K in keyof S & string as `onChange_${K}`]: (value: S[K]) => void }

/** Keeps the keys of `initial` as state; each is passed on with its setter `onChange_<key>`. @public */
export const withState = <S extends object, P extends object>(initial: S, Component: ComponentType<P>) =>
  wrapperOf(() => {
    const [state, setState] = useState(initial)
    const [setters] = useState(() =>
      Object.fromEntries(
        Object.keys(initial).map((key) => [
          `onChange_${key}`,
          (value: unknown) => setState((old) => ({ ...old, [key]: value })),
        ]),
      ),
    )
    return { ...state, ...(setters as Setters<S>) }
  })(Component)

/** Passes the current time as `nowDt`, renewed each minute. @public */
export const withTime = wrapperOf(() => ({ nowDt: useNow() }))

/** Passes the current time as `timerNowDt`, renewed each second. */
export const withTimer = wrapperOf(() => ({ timerNowDt: useNow(1000) }))

/**
 * Scroll events of the toolkit's lists and scroll views already have one form here; the name stays for the screens that ask for it.
 * @public
 */
export function withNormalizeScrollEvents<C extends ComponentType<never>>(Component: C): C {
  return Component
}

/** Gives `onAfterExpanded`, which brings the opened part into sight. */
export function withScrollToViewAfterExpanded<P extends object>(
  Component: ComponentType<P>,
): ComponentType<Omit<P, 'onAfterExpanded'>> {
  function WithScrollToViewAfterExpanded(props: Omit<P, 'onAfterExpanded'>) {
    const start = useRef<HTMLSpanElement>(null)
    const onAfterExpanded = useCallback(() => {
      start.current?.nextElementSibling?.scrollIntoView({ block: 'nearest', behavior: 'smooth' })
    }, [])
    return (
      <>
        <span ref={start} hidden />
        <Component {...(props as P)} onAfterExpanded={onAfterExpanded} />
      </>
    )
  }
  return assignStatic(WithScrollToViewAfterExpanded, Component)
}
