import { assert } from '~/util/assert'
import { isValidKey } from '~/util/dbKey'
import { normEmail, normName } from '~/util/text'
import { misspeltDomains, ownAddresses } from './emailLists'
import { strings } from './strings'

type Input = string | null | undefined
type Codes = string | undefined

// no part can match the same text in two ways, so that a long hostile address costs no more than its length
const ADDRESS = /^[a-z0-9](?:[-+.\w]*\w)?@(?:[a-z0-9](?:[-a-z0-9]*[a-z0-9])?\.)+[a-z0-9]*[a-z]$/i

/** The shape of an address alone. */
export const baseEmail = {
  norm: normEmail,
  /** Checks the raw text: an address with a space around it isn't one. */
  validate(input: Input): Codes {
    if (!ADDRESS.test(input ?? '')) return 'invalid'
    return (input ?? '').length > 254 ? 'maxlength' : undefined
  },
  assertValid: (input: Input) => assertValid('email', baseEmail.validate(input), input),
}

/** Also refuses example addresses, misspelt domains and our own addresses, which can't be a caregiver's. */
export const email = {
  ...baseEmail,
  validate(input: Input): Codes {
    const code = baseEmail.validate(input)
    if (code) return code
    const address = normEmail(input)
    const refused =
      /@example\.(com|net|org)$/.test(address) ||
      address === strings.data.exampleEmail ||
      misspeltDomains.some((pattern) => pattern.test(address)) ||
      ownAddresses.some((pattern) => pattern.test(address))
    return refused ? 'invalid' : undefined
  },
}

export const name = {
  norm: normName,
  validate(input: Input): Codes {
    const text = normName(input)
    if (!text) return 'required'
    return text.length > 64 ? 'maxlength' : undefined
  },
}

export const phone = {
  norm: (input: Input) => (input ?? '').replace(/[^+0-9]/g, ''),
  validate(input: Input): Codes {
    const text = phone.norm(input)
    if (!text) return 'required'
    return /^(\+1)?\d{10}$/.test(text) || /^\+[2-9]\d{7,}$/.test(text) ? undefined : 'invalid'
  },
  assertValid: (input: Input) => assertValid('phone', phone.validate(input), input),
}

export const zip = {
  norm: (input: Input) => (input ?? '').replace(/[^0-9]/g, ''),
  validate(input: Input): Codes {
    const text = zip.norm(input)
    if (!text) return 'required'
    return text.length === 5 ? undefined : 'invalid'
  },
}

/** @public */
export const key = {
  validate: (input: Input): Codes => (isValidKey(input) ? undefined : 'invalid'),
}

function assertValid(kind: string, code: Codes, input: Input) {
  assert(!code, `${kind}.${code}`, `${kind}.${code} '${input ?? ''}'`)
}
