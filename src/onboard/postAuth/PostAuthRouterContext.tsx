import { createContext, useContext } from 'react'
import type { OnboardingProvider } from './useOnboardingProvider'

/** How the screens of the first run reach the answers; null outside of it. */
export const PostAuthRouterContext = createContext<OnboardingProvider | null>(null)

export function useOnboarding(): OnboardingProvider {
  const provider = useContext(PostAuthRouterContext)
  if (!provider) throw new Error('useOnboarding needs <OnboardingRouter>')
  return provider
}
