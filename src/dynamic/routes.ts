/*
 * Leads four paths to one screen, whose module is loaded on demand.
 */
import type { Screens } from '~/router/screens'

const page = () => import('./screen/PageRenderer').then((m) => m.PageRenderer)

export const screens = {
  '/dynamic/page': page,
  '/dynamic/slideup': page,
  '/dynamic/lazy': page,
  '/dynamic/lazy-slideup': page,
} satisfies Screens
