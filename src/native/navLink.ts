import { setting, siteUrl } from '~/client/constants'
import { isPresent } from '~/util/maybe'
import { isObject } from '~/util/value'

const scheme = setting('URL_SCHEME', 'com.kuvi.baby')

/** What links into the app begin with. The first one that fits is stripped, and links that the app makes begin with the first. */
export const linkingPrefixes: readonly string[] = [`${scheme}://`, `${scheme}-alpha://`, `${scheme}-debug://`, siteUrl]

/** What a link is made from: any `NavTarget`, also a stored one, or one that leaves the profile to whoever opens it. */
export interface LinkTarget {
  readonly routeName?: string | null
  readonly params?: object | null
}

export function urlFromNavTarget(
  target: LinkTarget | null | undefined,
  prefix = linkingPrefixes[0] ?? '',
): string | undefined {
  if (!target?.routeName) return undefined
  const query = Object.entries(target.params ?? {})
    .filter(([, value]) => isPresent(value))
    .map(
      ([name, value]) =>
        `${encodeURIComponent(name)}=${encodeURIComponent(typeof value === 'object' ? JSON.stringify(value) : String(value))}`,
    )
  const path = target.routeName.replace(/^\/+/, '')
  return `${prefix}${prefix.endsWith('/') ? '' : '/'}${path}${query.length ? `?${query.join('&')}` : ''}`
}

/** Records that come back from a store or a notification. */
export const toNavTarget = (value: unknown): LinkTarget | undefined =>
  isObject(value) && typeof value.routeName === 'string'
    ? { routeName: value.routeName, params: isObject(value.params) ? value.params : undefined }
    : undefined
