import { type ComponentType, useMemo } from 'react'
import { assignStatic } from '~/platform/ui'

/** Parameter names, each alone or with the property it is passed as. */
export type ParamNames =
  readonly (string | readonly [param: string, prop?: string])[] | { readonly [param: string]: string }

interface RouteProps {
  route?: { readonly params?: object }
}

/**
 * Passes parameters of the route as properties; they win over properties given from outside, unless they are empty.
 * @public
 */
export function withNavParamsToProps<P extends object>(
  names: ParamNames,
  Component: ComponentType<P>,
): ComponentType<Partial<P> & RouteProps> {
  function WithNavParamsToProps(props: Partial<P> & RouteProps) {
    const params = props.route?.params
    const chosen = useMemo(() => pickParams(names, params), [params])
    return <Component {...(props as P)} {...chosen} />
  }
  return assignStatic(WithNavParamsToProps, Component)
}

const toPairs = (names: ParamNames): (readonly [string, string])[] =>
  Array.isArray(names)
    ? names.map((name: string | readonly [string, string?]) =>
        typeof name === 'string' ? [name, name] : [name[0], name[1] ?? name[0]],
      )
    : Object.entries(names as { readonly [param: string]: string })

export function pickParams(names: ParamNames, params: object | undefined): object {
  const all = new Map(Object.entries(params ?? {}))
  return Object.fromEntries(toPairs(names).flatMap(([param, prop]) => (all.get(param) ? [[prop, all.get(param)]] : [])))
}
