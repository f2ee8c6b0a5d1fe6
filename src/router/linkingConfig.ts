/** Which screen a link's path opens. */
import type { RouteName, TrackEditorRoute } from '~/navigation/params'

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
  'select/trackTypeForGroup',
  'account/family/trackConfig',
] as const

/** The phone's shortcuts lead to the editor of every kind of record. */
const editors: Record<TrackEditorRoute, string> = {
  '/activity/album': 'child/activity/album',
  '/activity/diaper': 'child/activity/diaper',
  '/activity/feed/bottle': 'child/activity/feed/bottle',
  '/activity/feed/breast': 'child/activity/feed/breast',
  '/activity/feed/combo': 'child/activity/feed/combo',
  '/activity/feed/solid': 'child/activity/feed/solid',
  '/activity/grow': 'child/activity/grow',
  '/activity/grow/milestone': 'child/activity/grow/milestone',
  '/activity/medical/medicine': 'child/activity/medical/medicine',
  '/activity/medical/vaccine': 'child/activity/medical/vaccine',
  '/parent/activity/drink': 'child/parent/activity/drink',
  '/parent/activity/feed': 'child/parent/activity/feed',
  '/parent/activity/medical': 'child/parent/activity/medical',
  '/parent/activity/mood': 'child/parent/activity/mood',
  '/parent/activity/note': 'child/parent/activity/note',
  '/parent/activity/routine': 'child/parent/activity/routine',
  '/parent/activity/sleep': 'child/parent/activity/sleep',
  '/activity/pump': 'child/activity/pump',
  '/activity/routine': 'child/activity/routine',
  '/activity/sleep': 'child/activity/sleep',
  '/pregnancy/activity/health': 'pregnancy/activity/health',
  '/pregnancy/activity/medication': 'pregnancy/activity/medication',
  '/pregnancy/activity/symptoms': 'pregnancy/activity/symptoms',
  '/pregnancy/activity/mood': 'pregnancy/activity/mood',
  '/pregnancy/activity/note': 'pregnancy/activity/note',
  '/pregnancy/appointment/edit': 'pregnancy/appointment/edit',
}

/** Routes are named after their paths. */
const toScreens = <P extends string>(paths: readonly (`/${P}` extends RouteName ? P : never)[], prefix: string) =>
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
        '/pregnancy/all-entries': 'pregnancy/all-entries',
        ...editors,
      },
    },
  },
}
