import { type ComponentType, createContext, useContext } from 'react'
import { assignStatic } from '~/platform/ui'
import type { PostAuth } from './postAuth'
import type { OnboardingProvider } from './useOnboardingProvider'

/** How the screens of the first run reach the answers; null outside of it. */
export const PostAuthRouterContext = createContext<OnboardingProvider | null>(null)

export function useOnboarding(): OnboardingProvider {
  const provider = useContext(PostAuthRouterContext)
  if (!provider) throw new Error('useOnboarding needs <OnboardingRouter>')
  return provider
}

type Values = Omit<PostAuth, keyof OnboardingProvider['params']> & OnboardingProvider['params']

/** Passes some of the answers and of what is known from them. */
export function withOnboardingParams<K extends keyof Values, P extends Partial<Pick<Values, K>>>(
  names: readonly K[],
  Component: ComponentType<P>,
): ComponentType<Omit<P, K>> {
  function WithOnboardingParams(props: Omit<P, K>) {
    const { params, state } = useOnboarding()
    const values: Values = { ...state, ...params }
    const given = Object.fromEntries(names.map((name) => [name, values[name]]))
    return <Component {...(given as unknown as P)} {...props} />
  }
  return assignStatic(WithOnboardingParams, Component)
}
