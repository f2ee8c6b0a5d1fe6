/** The first run: what a new user is asked, screen by screen, until the app can begin. */
export { joinFamily } from './onboarding'
export { useOnboarding } from './PostAuthRouterContext'
export type { ChildData } from './postAuth'
export { UserSelfHelper } from './UserSelfHelper'
export type { OnboardingProvider } from './useOnboardingProvider'
export { useOnboardingTarget } from './useOnboardingTarget'
