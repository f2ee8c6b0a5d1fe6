import { type ComponentType, type Context, use } from 'react'
import { assignStatic } from '~/platform/ui'

/** Passes what an enclosing provider shares as properties. @public */
export function withContextToProps<S extends object, P extends object>(
  context: Context<S | null>,
  Component: ComponentType<P>,
): ComponentType<Omit<P, keyof S>> {
  function WithContextToProps(props: Omit<P, keyof S>) {
    return <Component {...(props as P)} {...use(context)} />
  }
  return assignStatic(WithContextToProps, Component)
}
