import { toError } from '~/util/toError'
import { isString } from '~/util/value'
import { toFields } from '../document/parse'
import type { Fields } from '../document/types'
import { toCartInput } from './toCartInput'

/** From a page's variables; the app knows no storefront of its own. */
export interface StorefrontConfig {
  domain?: unknown
  apiVersion?: unknown
  token?: unknown
}

const query = `mutation CartCreate($input: CartInput!) {
  cartCreate(input: $input) { cart { id checkoutUrl } userErrors { field message } }
}`

/** Makes the cart at the storefront, and gives the address where it is paid for. */
export async function createCheckoutUrl(config: StorefrontConfig, cart: Fields): Promise<string> {
  try {
    return await createCart(config, cart)
  } catch (error) {
    // a storefront may repeat the token in its answer, and a browser in its complaint about a header
    const { token } = config
    const forms = isString(token) && token.trim() ? [JSON.stringify(token).slice(1, -1), token.trim()] : []
    throw new Error(forms.reduce((message, form) => message.replaceAll(form, '[token]'), toError(error).message))
  }
}

async function createCart({ apiVersion, domain, token }: StorefrontConfig, cart: Fields): Promise<string> {
  const given = JSON.stringify({ domain, apiVersion })
  if (!isFilled(domain) || !isFilled(apiVersion) || !isFilled(token))
    throw new Error(`createCheckoutUrl: incomplete shopify config: ${given}`)
  // dots alone are the one segment that encoding leaves its meaning
  if (!/^[a-z\d-]+(\.[a-z\d-]+)*$/i.test(domain) || /^\.\.?$/.test(apiVersion))
    throw new Error(`createCheckoutUrl: invalid shopify config: ${given}`)
  const input = toCartInput(cart)
  if (!input.lines.length) throw new Error('createCheckoutUrl: no valid cart lines')

  const response = await fetch(`https://${domain}/api/${encodeURIComponent(apiVersion)}/graphql.json`, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json', 'X-Shopify-Storefront-Access-Token': token },
    body: JSON.stringify({ query, variables: { input } }),
  })
  const answer: unknown = await response.json()
  const { cart: made, userErrors } = toFields(toFields(toFields(answer)?.data)?.cartCreate) ?? {}
  if (Array.isArray(userErrors) && userErrors.length)
    throw new Error(`Shopify cartCreate userErrors: ${JSON.stringify(userErrors)}`)
  const url = toFields(made)?.checkoutUrl
  if (!isFilled(url)) throw new Error(`Shopify cartCreate returned no checkoutUrl: ${JSON.stringify(answer)}`)
  if (!/^https:\/\//i.test(url)) throw new Error('Shopify cartCreate returned a checkoutUrl that is not https')
  return url
}

const isFilled = (value: unknown): value is string => isString(value) && value !== ''
