/** The first run: what a new user is asked, screen by screen, until the app can begin. */
export { getTargetRoute, type OnboardingRoute } from './getTargetRoute'
export { joinFamily } from './onboarding'
export { PostAuthRouterContext, useOnboarding } from './PostAuthRouterContext'
export type { ChildData, PostAuth } from './postAuth'
export { UserSelfHelper } from './UserSelfHelper'
export { type OnboardingProvider, useOnboardingProvider } from './useOnboardingProvider'
export { useOnboardingTarget } from './useOnboardingTarget'
