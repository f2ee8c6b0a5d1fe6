import { describe, expect, test } from 'vitest'
import { siteUrl } from '~/client/constants'
import { linkingPrefixes, urlFromNavTarget } from '~/native/navLink'
import { TrackType } from '~/track/TrackType'
import { type LinkedProfile, toActiveProfile } from './activeProfile'
import { firstPathSegment, hasProfilePrefix, injectProfileKeys, rewriteForDispatch } from './linkPath'
import { type LinkState, stateFromLink } from './linkState'

const app = linkingPrefixes[0] ?? ''
const web = siteUrl
const baby: LinkedProfile = { key: 'c1', familyKey: 'f1', childTypeKey: 'CHILD' }
const parent: LinkedProfile = { key: 'me', familyKey: 'self', childTypeKey: 'PARENT' }
const pregnancy: LinkedProfile = { key: 'p1', familyKey: 'self', childTypeKey: 'PREGNANCY' }

test('both kinds of link read alike', () => {
  for (const prefix of [app, `${web}/`]) {
    expect(firstPathSegment(`${prefix}pregnancy?x=1`)).toBe('pregnancy')
    expect([hasProfilePrefix(`${prefix}postpartum/activity`), hasProfilePrefix(`${prefix}login`)]).toEqual([
      true,
      false,
    ])
  }
})

describe('a link is aimed at tabs that the user has', () => {
  const check = (name: string, profiles: LinkedProfile[], from: string, to: string) =>
    test(name, () => {
      const [active] = profiles
      const availableChildTypes = profiles.map(({ childTypeKey }) => childTypeKey)
      expect(
        rewriteForDispatch(from, {
          activeChildType: active?.childTypeKey,
          availableChildTypes,
          hasNoProfiles: !active,
        }),
      ).toBe(to)
    })
  check('postpartum', [baby, parent], `${app}postpartum/activity/sleep?x=1`, `${app}child/activity/sleep?x=1`)
  check('only a pregnancy', [pregnancy], `${app}child/account/family`, `${app}pregnancy/account/family`)
  check('nobody', [], `${app}child/account/settings`, `${app}noProfiles/account/settings`)
  check('nobody, and the link knows', [], `${app}noProfiles/account`, `${app}noProfiles/account`)
  check('only a baby', [baby], `${web}/pregnancy/all-entries`, `${web}/child/all-entries`)
  check('no profile word', [baby], `${app}activity/diaper`, `${app}child/activity/diaper`)
  check('only the parent', [parent], `${app}child/history`, `${app}child/history`)
  check('both kinds', [baby, pregnancy], `${app}pregnancy/activity`, `${app}pregnancy/activity`)
  check('foreign', [baby], 'https://elsewhere.example/account', 'https://elsewhere.example/account')
})

test('a link keeps the profile that it names', () => {
  const keys = { childKey: 'c1', familyKey: 'f1' }
  expect(injectProfileKeys(`${app}noProfiles/account?childKey=other`, keys)).toBe(
    `${app}noProfiles/account?childKey=other&familyKey=f1`,
  )
  expect(injectProfileKeys('child/activity', keys)).toBe('child/activity')
  expect(injectProfileKeys(`${web}/child/activity`, {})).toBe(`${web}/child/activity`)
})

describe('path to screens', () => {
  const outline = (state: LinkState | undefined): unknown =>
    state?.routes.map(({ name, params, state: below }) => [
      name,
      ...(params ? [params] : []),
      ...(below ? [outline(below)] : []),
    ])
  const check = (path: string, main: unknown, prefix = app) =>
    test(path, () => expect(outline(stateFromLink(prefix + path))).toEqual(main && [['Main', main]]))
  const tracker = ['/main/tracker']
  check('child/activity/diaper?childKey=c1', [tracker, ['/activity/diaper', { childKey: 'c1' }]])
  check('/child/select/trackTypeForGroup', [tracker, ['/select/trackTypeForGroup']], web)
  check('noProfiles/account/family', [['/noProfiles'], ['/account/family', { profilePrefix: 'noProfiles' }]])
  check('pregnancy/trends/detail', [['/pregnancy'], ['/trend/detail', { profilePrefix: 'pregnancy' }]])
  check('pregnancy/activity', [['/pregnancy', [['/pregnancy/activity']]]])
  check('pregnancy/all-entries', [['/pregnancy'], ['/pregnancy/all-entries']])
  check('noProfiles', [['/noProfiles']])
  check('bogus/account/settings', undefined)
  check('child/all-entries', undefined)
  test('sign-in', () =>
    expect(outline(stateFromLink(`${app}login`))).toEqual([['Auth', [['/auth/onboard'], ['/auth/logIn']]]]))
})

test('a shortcut can lead to the editor of every kind', () => {
  const dead = TrackType.all.filter((type) => {
    const target = type.getNavTarget({ childKey: 'c1', familyKey: 'f1' })
    const url = rewriteForDispatch(urlFromNavTarget(target) ?? '', { activeChildType: type.childTypeKey })
    return stateFromLink(url)?.routes[0]?.state?.routes.at(-1)?.name !== target.routeName
  })
  expect(dead.map(({ key }) => key)).toEqual([])
})

describe('which profile a link is about', () => {
  const check = (
    name: string,
    childz: LinkedProfile[],
    url: string | null,
    expected: Partial<ReturnType<typeof toActiveProfile>>,
    selected = 'c2',
  ) =>
    test(name, () =>
      expect(toActiveProfile({ childz, isLoading: false }, url && app + url, 'CHILD', selected)).toMatchObject(
        expected,
      ),
    )
  const sister: LinkedProfile = { ...baby, key: 'c2' }
  check('named', [baby, sister], 'activity?childKey=c2', { profile: sister, isUnresolvable: false })
  check('unknown', [baby], 'pregnancy?childKey=gone', {
    profile: undefined,
    profileType: 'PREGNANCY',
    isUnresolvable: true,
  })
  check('its family, the one on show', [baby, sister], 'child/activity?familyKey=f1', { profile: sister })
  check('its family, another on show', [baby, sister], 'child/activity?familyKey=f1', { profile: baby }, 'me')
  check('a family with only a pregnancy', [baby, pregnancy], 'child?familyKey=self', { isUnresolvable: true })
  check('its word', [baby, parent], 'postpartum/activity', { profile: parent })
  check('no link', [baby, sister], null, { profile: baby, profileType: 'CHILD' })
  check('no profiles', [], null, { profile: undefined, hasNoProfiles: true, isUnresolvable: false })
})
