/*
 * Maps the trend paths to functions that import their screen only when called.
 */
import type { Screens } from '~/router/screens'

export const screens = {
  '/trend': () => import('./summary/TrendSummaryScreen').then((m) => m.TrendSummaryScreen),
  '/trend/group': () => import('./summary/TrendGroupScreen').then((m) => m.TrendGroupScreen),
  '/trend/detail': () => import('./detail/TrendDetailScreen').then((m) => m.TrendDetailScreen),
} satisfies Screens
