/** The pages of the web site that the app links to. */
export const sitePath = {
  faq: '/support/faq',
  privacy: '/privacy',
  terms: '/terms',
  share: '/share-app',
  shop: '/shop',
  shopAccount: '/shop/account',
  facebook: '/to/facebook',
  instagram: '/to/instagram',
  tiktok: '/to/tiktok',
  appStore: '/to/app-store',
  playStore: '/to/play-store',
} as const

export type SitePath = (typeof sitePath)[keyof typeof sitePath]

export const isSitePath = (path: string): path is SitePath => Object.values<string>(sitePath).includes(path)
