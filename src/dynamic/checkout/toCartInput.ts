/*
 * Turns the loose fields of a page's cart into the input for the storefront's cartCreate. A line
 * without a variant is dropped, and other empty fields become undefined. createCheckoutUrl writes
 * the result as JSON, which leaves undefined fields out.
 */
import { isEmpty, isString } from '~/util/value'
import { toFields, toObjects } from '../document/parse'
import type { Fields } from '../document/types'

/** A page's cart as the storefront takes it. What a placeholder has left empty isn't sent. */
export function toCartInput({ attributes, buyerIdentity, discountCodes, giftCardCodes, lines, note }: Fields) {
  const buyer = Object.entries(toFields(buyerIdentity) ?? {}).filter(([, value]) => !isEmpty(value))
  return {
    lines: (toObjects(lines) ?? []).filter(({ variantId }) => !isEmpty(variantId)).map(toLine),
    discountCodes: toCodes(discountCodes),
    giftCardCodes: toCodes(giftCardCodes),
    note: isEmpty(note) ? undefined : note,
    attributes: toAttributes(attributes),
    buyerIdentity: buyer.length ? Object.fromEntries(buyer) : undefined,
  }
}

const toLine = ({ attributes, quantity, sellingPlanId, variantId }: Fields) => ({
  merchandiseId: `gid://shopify/ProductVariant/${variantId}`,
  quantity: toQuantity(quantity),
  sellingPlanId: isEmpty(sellingPlanId) ? undefined : `gid://shopify/SellingPlan/${sellingPlanId}`,
  attributes: toAttributes(attributes),
})

function toQuantity(given: unknown): number {
  const quantity = isString(given) ? Number(given) : given
  // '3' gives 3, while '' (read as 0), 'abc' (NaN) and -2 all give 1.
  return typeof quantity === 'number' && Number.isFinite(quantity) && quantity > 0 ? quantity : 1
}

/**
 * ['', 'A'] gives ['A'] and [''] gives [], which is still sent; undefined comes only from an empty
 * list or none.
 */
const toCodes = (codes: unknown) =>
  Array.isArray(codes) && codes.length ? codes.filter((code) => !isEmpty(code)) : undefined

function toAttributes(given: unknown) {
  // Unlike the codes, attributes that were all empty become undefined.
  const attributes = toObjects(given)?.filter(({ value }) => !isEmpty(value))
  return attributes?.length ? attributes : undefined
}
