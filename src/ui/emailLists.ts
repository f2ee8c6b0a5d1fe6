import { contactEmail } from '~/client/constants'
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

const ownDomain = regexpLiteral(contactEmail.slice(contactEmail.indexOf('@') + 1))
/** The maker's role addresses and demo accounts; "test+anything" passes, for tests that need real mails. */
export const ownAddresses: readonly RegExp[] = [
  new RegExp(`^(feedback|support|team|help|info)[^@]*@${ownDomain}$`),
  new RegExp(`^(demo|test)(?!\\+)[^@]*@${ownDomain}$`),
]
