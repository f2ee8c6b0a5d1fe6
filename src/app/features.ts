/** Brings the screens of all features into the app. */
import { screens as account } from '~/account/routes'
import { screens as activity } from '~/activity/routes'
import { screens as dynamic } from '~/dynamic/routes'
import { screens as history } from '~/history/routes'
import { screens as onboard } from '~/onboard/routes'
import { screens as pregnancy } from '~/pregnancy/routes'
import { screens as reminder } from '~/reminder/routes'
import { registry } from '~/router/registry'
import { screens as trend } from '~/trend/routes'

for (const feature of [account, activity, dynamic, history, onboard, pregnancy, reminder, trend]) registry.add(feature)
registry.add({ Onboarding: () => import('~/onboard/postAuth/OnboardingRouter').then((m) => m.OnboardingRouter) })
