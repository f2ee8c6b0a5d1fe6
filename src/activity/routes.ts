import type { Screens } from '~/router/screens'

export const screens: Screens = {
  '/activity/diaper': () => import('./DiaperScreen').then((m) => m.DiaperScreen),
}
