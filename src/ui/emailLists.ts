import { contactEmail, siteUrl } from '~/client/constants'
import { regexpLiteral } from '~/util/text'

const atDomain = (domain: string) => new RegExp(`@${regexpLiteral(domain)}$`)

/** Slips of the thumb that would send a mail into nothing: ".con", and the free-mail providers misspelt. */
export const misspeltDomains: readonly RegExp[] = [
  /\.con$/,
  ...[
    'gmial.com',
    'gmai.com',
    'gmal.com',
    'gmil.com',
    'gamil.com',
    'gmali.com',
    'gmaill.com',
    'ggmail.com',
    'gnail.com',
    'gmsil.com',
  ],
  ...['gmail.cm', 'gmail.co', 'hotmial.com', 'hotmal.com', 'hotmai.com', 'hotmaill.com', 'hotmail.cm', 'hotmail.co'],
  ...[
    'yaho.com',
    'yahooo.com',
    'yhoo.com',
    'yahoo.cm',
    'outlok.com',
    'outlook.cm',
    'iclod.com',
    'icloud.cm',
    'icloud.co',
  ],
].map((entry) => (typeof entry === 'string' ? atDomain(entry) : entry))

/**
 * The maker's role addresses and demo accounts; "test+anything" passes, for tests that need real mails. Whoever runs a server for
 * their family may be reached at a free-mail provider, where all the others are people: so only the site's own domain counts.
 */
export function toOwnAddresses(contact: string, siteHost: string): readonly RegExp[] {
  const domain = contact.slice(contact.indexOf('@') + 1).toLowerCase()
  if (siteHost !== domain && !siteHost.endsWith(`.${domain}`)) return []
  const own = regexpLiteral(domain)
  return [new RegExp(`^(feedback|support|team|help|info)[^@]*@${own}$`), new RegExp(`^(demo|test)(?!\\+)[^@]*@${own}$`)]
}
export const ownAddresses = toOwnAddresses(contactEmail, new URL(siteUrl).hostname)
