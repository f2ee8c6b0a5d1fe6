/** Brings the screens of all features into the app. A route without a screen doesn't compile. */
import { screens as account } from '~/account/routes'
import { screens as activity } from '~/activity/routes'
import { screens as dynamic } from '~/dynamic/routes'
import { screens as history } from '~/history/routes'
import { screens as onboard } from '~/onboard/routes'
import { screens as pregnancy } from '~/pregnancy/routes'
import { screens as reminder } from '~/reminder/routes'
import { registry } from '~/router/registry'
import type { AllScreens } from '~/router/screens'
import { screens as trend } from '~/trend/routes'

registry.add({
  ...account,
  ...activity,
  ...dynamic,
  ...history,
  ...onboard,
  ...pregnancy,
  ...reminder,
  ...trend,
  Onboarding: () => import('~/onboard/postAuth/OnboardingRouter').then((m) => m.OnboardingRouter),
} satisfies AllScreens)
