/** Which screen a link's path opens. */
import type { RouteName } from '~/navigation/params'

/** Screens that lie above the tabs of any profile; the word is passed to them as `profilePrefix`. */
const anyProfile = ':profilePrefix(child|pregnancy|noProfiles)'

const accountPaths = [
  'account/develop',
  'account/develop/impersonate',
  'account/develop/log',
  'account/develop/metric',
  'account/develop/rateApp',
  'account/develop/watch',
  'account/family',
  'account/family/list',
  'account/family/create',
  'account/family/invite',
  'account/family/invitee',
  'account/family/user',
  'account/family/userSelf',
  'account/help',
  'account/help/advanced',
  'account/legal',
  'account/legal/software',
  'account/settings',
  'account/settings/communication',
  'account/user',
  'account/user/delete',
] as const
const childPaths = [
  'history/album',
  'history/grow',
  'history/grow/milestone',
  'history/medical',
  'history/notes',
  'history/photos',
  'history/parent/note',
  'activity/album',
  'activity/diaper',
  'activity/feed/bottle',
  'activity/feed/breast',
  'activity/feed/combo',
  'activity/feed/solid',
  'activity/grow',
  'activity/grow/milestone',
  'activity/medical/medicine',
  'activity/medical/vaccine',
  'activity/pump',
  'activity/routine',
  'activity/sleep',
  'select/trackTypeForGroup',
  'account/family/trackConfig',
  'parent/activity/drink',
  'parent/activity/feed',
  'parent/activity/medical',
  'parent/activity/mood',
  'parent/activity/note',
  'parent/activity/routine',
  'parent/activity/sleep',
] as const
const pregnancyPaths = [
  'pregnancy/all-entries',
  'pregnancy/appointment/edit',
  'pregnancy/activity/health',
  'pregnancy/activity/medication',
  'pregnancy/activity/mood',
  'pregnancy/activity/note',
  'pregnancy/activity/symptoms',
] as const

/** Routes are named after their paths. */
const toScreens = <P extends string>(paths: readonly (`/${P}` extends RouteName ? P : never)[], prefix = '') =>
  Object.fromEntries(paths.map((path) => [`/${path}`, `${prefix}${path}`]))

export const linkingConfig = {
  screens: {
    Auth: {
      path: '',
      initialRouteName: '/auth/onboard',
      screens: {
        '/auth/onboard': '',
        '/auth/logIn': 'login',
        '/auth/registerLogIn': 'get-started',
        '/auth/register': 'register',
        '/auth/register/join': 'register/join',
        '/auth/resetPassword': 'reset-password',
      },
    },
    // no `path`: an empty one would take the sign-in screens' place
    Main: {
      initialRouteName: '/main/tracker',
      screens: {
        '/main/tracker': {
          path: 'child',
          initialRouteName: '/activity',
          screens: { '/activity': 'activity', '/history': 'history', '/trend': 'trends', '/account': 'account' },
        },
        '/pregnancy': {
          path: 'pregnancy',
          initialRouteName: '/pregnancy/activity',
          screens: {
            '/pregnancy/activity': 'activity',
            '/pregnancy/appointment': 'appointment',
            // there is no such tab: old links end on the first one
            '/pregnancy/trend': 'trends',
            '/pregnancy/account': 'account',
          },
        },
        '/noProfiles': {
          path: 'noProfiles',
          initialRouteName: '/noProfiles/activity',
          screens: { '/noProfiles/activity': 'activity', '/noProfiles/account': 'account' },
        },
        ...toScreens(accountPaths, `${anyProfile}/`),
        '/trend/detail': `${anyProfile}/trends/detail`,
        '/trend/group': `${anyProfile}/trends/group`,
        ...toScreens(childPaths, 'child/'),
        ...toScreens(pregnancyPaths),
      },
    },
  },
}
