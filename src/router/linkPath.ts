/** What a link into the app says, read from its text. */
import type { ChildTypeKey } from '~/commons/types'
import { linkingPrefixes } from '~/native/navLink'
import type { TabHost } from '~/navigation/params'

/** Stands in front of a link's path for a user who tracks no profile. */
export const NO_PROFILES_PREFIX = 'noProfiles'

/** The first word of a path says for which kind of profile the link is, and so which tabs lie beneath the screen. */
const tabHosts = new Map<string, TabHost>([
  ['child', '/main/tracker'],
  ['pregnancy', '/pregnancy'],
  [NO_PROFILES_PREFIX, '/noProfiles'],
])
export const tabHostOfPrefix = (word: string | undefined): TabHost | undefined => tabHosts.get(word ?? '')

export const pathPrefixForChildType = (childTypeKey: string | null | undefined): 'child' | 'pregnancy' | undefined =>
  childTypeKey === 'CHILD' || childTypeKey === 'PARENT'
    ? 'child'
    : childTypeKey === 'PREGNANCY'
      ? 'pregnancy'
      : undefined

export const isTabHost = (name: string | undefined): name is TabHost =>
  [...tabHosts.values()].some((host) => host === name)

export const parseUrl = (url: string): URL | null => (URL.canParse(url) ? new URL(url) : null)

const prefixOf = (url: string) => linkingPrefixes.find((prefix) => url.startsWith(prefix))

export const pathFromUrl = (url: string): string => url.slice(prefixOf(url)?.length ?? 0)

const splitPath = (url: string) => {
  const rest = pathFromUrl(url).replace(/^\/+/, '')
  const word = /^[^/?#]*/.exec(rest)?.[0] ?? ''
  return { word, rest }
}
export const firstPathSegment = (url: string): string => splitPath(url).word

export const hasProfilePrefix = (url: string): boolean => {
  const word = firstPathSegment(url)
  return word === 'postpartum' || tabHosts.has(word)
}

interface ProfileKeys {
  childKey?: string | null
  familyKey?: string | null
}
/** Names the profile in a link that doesn't name one. */
export function injectProfileKeys(url: string, keys: ProfileKeys): string {
  const given = [['childKey', keys.childKey] as const, ['familyKey', keys.familyKey] as const].filter(([, key]) => key)
  const parsed = given.length > 0 ? parseUrl(url) : null
  if (!parsed) return url
  const missing = given.filter(([name]) => !parsed.searchParams.has(name))
  for (const [name, key] of missing) parsed.searchParams.set(name, key ?? '')
  return missing.length > 0 ? parsed.toString() : url
}

interface Profiles {
  /** Absent: unknown, so that every kind counts as there. */
  availableChildTypes?: readonly (ChildTypeKey | undefined)[] | null
  activeChildType?: ChildTypeKey | null
  hasNoProfiles?: boolean
}
/** Aims a link at tabs that the user has, e.g. the account pages of somebody who only follows a pregnancy. */
export function rewriteForDispatch(
  link: string,
  { availableChildTypes, activeChildType, hasNoProfiles = false }: Profiles,
): string {
  const url = link.replace(/(:\/\/+|\/)postpartum(?=[/?]|$)/, '$1child')
  const prefix = prefixOf(url)
  const target = hasNoProfiles ? NO_PROFILES_PREFIX : pathPrefixForChildType(activeChildType)
  if (prefix === undefined || !target) return url

  const { word, rest } = splitPath(url)
  const isProfileWord = tabHosts.has(word)
  const fits = hasNoProfiles
    ? word === NO_PROFILES_PREFIX
    : word !== NO_PROFILES_PREFIX &&
      (!availableChildTypes || availableChildTypes.some((key) => pathPrefixForChildType(key) === word))
  if (isProfileWord && fits) return url

  const remainder = isProfileWord ? rest.slice(word.length).replace(/^\/+/, '') : rest
  return `${prefix}${prefix.endsWith('/') ? '' : '/'}${target}${remainder ? `/${remainder}` : ''}`
}
