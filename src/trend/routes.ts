import type { Screens } from '~/router/screens'

export const screens: Screens = {}
