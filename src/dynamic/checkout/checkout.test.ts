/*
 * Follows a page's cart on its way to a checkout address: how loose values become the storefront's
 * input, which configurations and carts stop before a request, and which answers are refused. A
 * mock stands in for the global fetch and gives a good answer unless a test puts in another. Its
 * calls are cleared before each test, and the checks that nothing was sent rely on that.
 */
import { beforeEach, expect, test, vi } from 'vitest'
import type { Fields } from '../document/types'
import { createCheckoutUrl } from './createCheckoutUrl'
import { presentCheckout } from './presentCheckout'
import { toCartInput } from './toCartInput'

const config = { domain: 'shop.test', apiVersion: '2026-01', token: 'top-secret' }
const cart = { lines: [{ variantId: 7 }] }
const made = (checkoutUrl: string) => ({ data: { cartCreate: { cart: { checkoutUrl }, userErrors: [] } } })
const fetch = vi.fn(async (_url: string) => Response.json(made('https://shop.test/pay')))
// Setting this after the imports is early enough, because createCheckoutUrl looks `fetch` up only
// when it is called.
vi.stubGlobal('fetch', fetch)
// Clearing forgets the calls but keeps the default answer.
beforeEach(() => void fetch.mockClear())

// Text is read as a number first, and '' reads as 0. What isn't finite and above 0 becomes 1; a
// fraction stays.
test.each([
  ['3', 3],
  ['0', 1],
  [-2, 1],
  [2.5, 2.5],
  [undefined, 1],
  ['', 1],
  ['Infinity', 1],
])('the quantity %j is %d', (quantity, sent) =>
  expect(toCartInput({ lines: [{ variantId: 1, quantity }] }).lines[0]?.quantity).toBe(sent),
)

test('what is empty is not sent', () => {
  const [filled, empty] = [
    { key: 'a', value: 'b' },
    { key: 'c', value: '' },
  ]
  const lines = [{ variantId: '' }, { variantId: 7, sellingPlanId: 8, attributes: [filled, empty] }]
  const input = {
    lines,
    discountCodes: ['', 'A'],
    giftCardCodes: [''],
    note: '',
    attributes: [empty],
    buyerIdentity: { email: '' },
  }
  // toEqual passes over undefined fields, so the note, the cart's attributes and the buyer needn't
  // be listed. Codes that were all empty leave [], whereas such attributes become undefined.
  expect(toCartInput(input)).toEqual({
    lines: [
      {
        merchandiseId: 'gid://shopify/ProductVariant/7',
        quantity: 1,
        sellingPlanId: 'gid://shopify/SellingPlan/8',
        attributes: [filled],
      },
    ],
    discountCodes: ['A'],
    giftCardCodes: [],
  })
})

test.each<readonly [object, Fields, string]>([
  [{}, { lines: [{ quantity: 1 }] }, 'createCheckoutUrl: no valid cart lines'],
  [{ token: '' }, cart, 'incomplete shopify config: {"domain":"shop.test","apiVersion":"2026-01"}'],
  ...['a.test/x?', 'shop.test@a.test', 'a.test:8080', 'https://a.test', 'a.test#'].map(
    (domain) => [{ domain }, cart, 'invalid shopify config'] as const,
  ),
  [{ apiVersion: '..' }, cart, 'invalid shopify config'],
])('with %j and %j nothing is sent', async (change, cart, message) => {
  await expect(createCheckoutUrl({ ...config, ...change }, cart)).rejects.toThrow(message)
  expect(fetch).not.toHaveBeenCalled()
})

// Only '.' and '..' alone are refused as versions, so this one passes the check and depends on the
// encoding.
test('the version stays one segment', async () => {
  expect(await createCheckoutUrl({ ...config, apiVersion: '../admin?' }, cart)).toBe('https://shop.test/pay')
  expect(fetch.mock.calls[0]?.[0]).toBe('https://shop.test/api/..%2Fadmin%3F/graphql.json')
})

test.each([
  [made('javascript:alert(1)'), 'not https'],
  [made('http://shop.test/pay'), 'not https'],
  [{ data: { cartCreate: { userErrors: [{ message: 'top-secret?' }] } } }, 'userErrors: [{"message":"[token]?"}]'],
  [{ errors: 'unknown token top-secret' }, 'returned no checkoutUrl: {"errors":"unknown token [token]"}'],
])('the answer %j fails, without the token', async (answer, message) => {
  // The status of 400 makes no difference, as only the body is read. The answer holds for one
  // call, after which the default is back.
  fetch.mockResolvedValueOnce(Response.json(answer, { status: 400 }))
  await expect(createCheckoutUrl(config, cart)).rejects.toThrow(message)
})

// No bridge is mounted here, so there is no `present`, and the call resolves without an error.
test('before the sheet is there, no cart is made', async () => {
  await presentCheckout(config, cart)
  expect(fetch).not.toHaveBeenCalled()
})
