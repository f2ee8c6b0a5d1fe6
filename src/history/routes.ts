import type { Screens } from '~/router/screens'

export const screens: Screens = {
  '/activity/share': () => import('./photo/SharePreviewScreen').then((m) => m.SharePreviewScreen),
}
