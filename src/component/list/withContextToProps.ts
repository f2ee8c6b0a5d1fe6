import { type ComponentType, type Context, use } from 'react'
import { wrapperOf } from '~/platform/ui'

/** Passes what an enclosing provider shares as properties. @public */
export const withContextToProps = <S extends object, P extends object>(
  context: Context<S | null>,
  Component: ComponentType<P>,
) => wrapperOf(() => use(context) as S)(Component)
