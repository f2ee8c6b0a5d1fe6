/** The way to every screen. A route that is missing here doesn't compile. */
import { fileURLToPath } from 'node:url'
import type {
  AuthParams,
  OnboardingParams,
  RouteName,
  RouteParams,
  TabHost,
  TrackEditorRoute,
} from '../../src/navigation/params'
import type { Phone } from '../browser'
import type { Family } from './family'
import type { Guide } from './Guide'

export interface Tour extends Family {
  guide: Guide
  phone: Phone
}
type Way = (tour: Tour, name: RouteName) => Promise<void>
type NoProfilesTab = '/noProfiles/activity' | '/noProfiles/account'
type MainRoute = Exclude<RouteName, keyof AuthParams | keyof OnboardingParams | TabHost | NoProfilesTab>

/** Opens the route that it stands at; the compiler holds the parameters against it. */
const withParams =
  <R extends RouteName>(params: (family: Family) => RouteParams[NoInfer<R>]): Stop<R> =>
  (tour, name) =>
    tour.guide.open(name, params(tour))
type Stop<R extends RouteName> = (tour: Tour, name: R) => Promise<void>

const plain: Way = ({ guide }, name) => guide.open(name)
const editorOf =
  (profile: 'baby' | 'parent' | 'pregnancy'): Stop<TrackEditorRoute> =>
  (tour, name) =>
    tour.guide.open(name, tour[profile])
const [forBaby, forParent, forPregnancy] = [editorOf('baby'), editorOf('parent'), editorOf('pregnancy')]

export async function pickPhoto({ page }: Phone, size: 192 | 512 = 512): Promise<void> {
  const library = page.getByRole('button', { name: 'Choose From Library' })
  const [picker] = await Promise.all([page.waitForEvent('filechooser'), library.click()])
  await picker.setFiles(fileURLToPath(new URL(`../../public/icon-${size}.png`, import.meta.url)))
}

/** In the order of the tour, which begins on the baby's tabs. */
export const stops: { [R in MainRoute]: Stop<R> } = {
  async '/history'({ guide, phone }) {
    await guide.open('/history')
    await phone.tap('Got it')
  },
  '/select/historyFilter': plain,
  '/history/timeline/selectBabyMenu': withParams(({ baby }) => baby),
  '/history/album': withParams(({ baby }) => ({ ...baby, trackTypeKey: 'ALBUM' })),
  '/history/grow': withParams(() => ({ fieldKey: 'weight', subtitle: 'Mia' })),
  async '/activity/share'({ guide, phone }) {
    await guide.open('/history/grow', { fieldKey: 'headSize' })
    await phone.press('growType!item:Height')
    await phone.press('share')
  },
  '/history/grow/milestone': withParams(({ baby }) => ({ ...baby, trackTypeKey: 'GROW.MILESTONE' })),
  '/history/medical': withParams(({ baby }) => ({
    ...baby,
    trackGroupKey: 'MEDICAL',
    trackTypeKey: 'MEDICAL.MEDICINE',
  })),
  '/history/notes': withParams(({ baby }) => baby),
  '/history/photos': withParams(({ baby }) => baby),
  async '/activity/photo'({ baby, guide, phone }) {
    await guide.open('/history/photos', baby)
    await phone.at('trackRow').locator('img').click()
  },
  '/history/parent/note': withParams(({ parent }) => ({
    ...parent,
    trackGroupKey: 'PARENT_NOTE',
    trackTypeKey: 'PARENT_NOTE',
  })),

  '/trend': plain,
  '/trend/group': withParams(({ baby }) => ({ ...baby, title: 'Sleep', trendGroupKey: 'SLEEP' })),
  '/trend/detail': withParams(({ baby }) => ({
    ...baby,
    title: 'Diapers',
    trendTimePeriodKey: 'D07',
    trendTypeKey: 'DIAPER_COUNT',
  })),

  '/account': plain,
  '/account/family': withParams(({ baby }) => ({ familyKey: baby.familyKey })),
  '/account/family/list': plain,
  '/account/family/create': plain,
  '/account/family/child': withParams(({ baby }) => baby),
  '/account/family/child/basic': withParams(({ baby }) => baby),
  async '/account/family/child/avatar'({ baby, guide, phone }) {
    await guide.open('/account/family/child', baby)
    await phone.press('avatar')
    await pickPhoto(phone)
  },
  async '/account/family/child/stopTracking'({ baby, guide, phone }) {
    await guide.open('/account/family/child', baby)
    await phone.press('stopTracking')
  },
  '/account/family/invite': withParams(({ baby }) => ({ familyKey: baby.familyKey })),
  '/account/family/invitee': withParams(({ invitingKey }) => ({ familyKey: invitingKey })),
  '/account/family/user': withParams(({ baby, userKey }) => ({ familyKey: baby.familyKey, userKey })),
  '/account/family/userSelf': plain,
  '/account/family/trackConfig': withParams(({ baby }) => baby),
  '/account/settings': plain,
  '/account/settings/communication': plain,
  '/account/user': plain,
  '/account/user/delete': plain,
  '/account/help': plain,
  '/account/help/advanced': plain,
  '/account/legal': plain,
  '/account/legal/software': plain,
  '/account/develop': plain,
  '/account/develop/impersonate': plain,
  '/account/develop/log': plain,
  '/account/develop/metric': plain,
  '/account/develop/rateApp': plain,
  '/account/develop/watch': plain,

  '/activity': plain,
  '/activity/todaySummary': plain,
  '/select/child': withParams(({ baby }) => ({ childKey: baby.childKey })),
  '/select/trackTypeForGroup': withParams(({ baby }) => ({ ...baby, trackGroupKey: 'MEDICAL' })),
  '/select/trackType': ({ phone }) => phone.at('section_FEED').getByTestId('add').click(),
  '/select/picker': ({ phone }) =>
    phone.page.evaluate(`void navigationTo('/select/picker').navigate('/select/picker', {
      data: [{ label: 'One week', value: 7 }, { label: 'Two weeks', value: 14 }], value: 7, onChange() {} })`),
  '/activity/album': forBaby,
  '/activity/diaper': forBaby,
  '/activity/feed/bottle': forBaby,
  '/activity/feed/breast': forBaby,
  '/activity/feed/combo': forBaby,
  '/activity/feed/solid': forBaby,
  '/activity/grow': forBaby,
  '/activity/grow/milestone': withParams(({ baby }) => ({ ...baby, milestoneName: 'Laughs out loud' })),
  '/activity/medical/medicine': forBaby,
  '/activity/medical/vaccine': forBaby,
  '/activity/pump': forBaby,
  '/activity/routine': forBaby,
  '/activity/sleep': forBaby,
  '/parent/activity/drink': forParent,
  '/parent/activity/feed': forParent,
  '/parent/activity/medical': forParent,
  '/parent/activity/mood': forParent,
  '/parent/activity/note': forParent,
  '/parent/activity/routine': forParent,
  '/parent/activity/sleep': forParent,

  '/activity/reminders': plain,
  async '/activity/recurringReminders'({ guide, phone }) {
    await guide.open('/activity/reminders')
    await phone.tap('Recurring Reminder')
  },
  '/activity/reminder': plain,
  '/activity/reminder/feedGapDay': withParams(({ baby }) => ({ childKey: baby.childKey })),
  '/activity/reminder/pumpGapDay': plain,
  '/activity/reminder/sleepGapDay': withParams(({ baby }) => ({ childKey: baby.childKey })),
  '/activity/reminder/customGapDay': withParams(({ baby }) => ({ childKey: baby.childKey })),

  '/dynamic/lazy': withParams(() => ({ path: 'guides' })),
  '/dynamic/page': withParams(() => ({ path: 'guides' })),
  '/dynamic/lazy-slideup': withParams(() => ({ path: 'guides/article/safe-sleep' })),
  '/dynamic/slideup': withParams(() => ({ path: 'guides/article/safe-sleep' })),

  async '/pregnancy/activity'({ guide, phone }) {
    await guide.open('/select/child')
    await phone.page
      .getByRole('dialog')
      .getByRole('button', { name: /pregnancy/i })
      .click()
  },
  '/pregnancy/all-entries': withParams(({ pregnancy }) => pregnancy),
  '/pregnancy/select/allEntriesFilter': plain,
  '/pregnancy/activity/select': withParams(({ pregnancy }) => pregnancy),
  '/pregnancy/activity/health': forPregnancy,
  '/pregnancy/activity/medication': forPregnancy,
  '/pregnancy/activity/mood': forPregnancy,
  '/pregnancy/activity/note': forPregnancy,
  '/pregnancy/activity/symptoms': forPregnancy,
  '/pregnancy/appointment': plain,
  '/pregnancy/appointment/edit': forPregnancy,
  '/pregnancy/account': plain,
  '/account/family/pregnancy': withParams(({ pregnancy }) => pregnancy),
  async '/account/family/pregnancy/stopTracking'({ guide, phone, pregnancy }) {
    await guide.open('/account/family/pregnancy', pregnancy)
    await phone.press('stopTracking')
  },
}

const all = <R extends RouteName>(names: Record<R, 0>) => Object.keys(names) as R[]

export const authRoutes = all<keyof AuthParams>({
  '/auth/onboard': 0,
  '/auth/registerLogIn': 0,
  '/auth/logIn': 0,
  '/auth/resetPassword': 0,
  '/auth/register': 0,
  '/auth/register/join': 0,
})
export const onboardingRoutes = all<keyof OnboardingParams>({
  '/postAuth/family/create': 0,
  '/postAuth/family/join': 0,
  '/postAuth/family/track': 0,
  '/postAuth/family/invitePrompt': 0,
  '/postAuth/family/invite': 0,
  '/postAuth/family/self/create': 0,
  '/postAuth/family/self/track': 0,
  '/postAuth/family/self/pregnancyPrompt': 0,
  '/postAuth/family/self/pregnancyConfirm': 0,
  '/postAuth/family/notification': 0,
  '/postAuth/family/setupComplete': 0,
})
export const noProfilesRoutes = all<NoProfilesTab>({ '/noProfiles/account': 0, '/noProfiles/activity': 0 })
