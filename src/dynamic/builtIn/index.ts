/** The documents that the app has without asking the page service. */
import type { Palette } from '~/ui/palette'
import { isObject, isString, mapValues } from '~/util/value'
import { parseResponse } from '../document/parse'
import type { PageResponse } from '../document/types'
import { guides } from './guides'
import { shop } from './shop'

/**
 * Colours are filled in before parsing, on the plain documents. A group that a document lacks, as
 * the shop lacks loading states, adds nothing to the merged map.
 */
export function builtInDocuments(palette: Palette): Required<PageResponse> {
  const documents = [shop, guides].map((document) => parseResponse(withColors(document, palette)))
  const all = (name: keyof PageResponse) => new Map(documents.flatMap((document) => [...(document[name] ?? [])]))
  return { errorStates: all('errorStates'), loadingStates: all('loadingStates'), pages: all('pages') }
}

/** A field such as "@skeleton" names a colour of the palette. */
function withColors(value: unknown, palette: Palette): unknown {
  if (Array.isArray(value)) return value.map((each) => withColors(each, palette))
  // A string that stands directly in an array ends here unchanged; only the value of a field is
  // looked up below.
  if (!isObject(value)) return value
  return mapValues(value, (field) => {
    if (!isString(field)) return withColors(field, palette)
    // A name that the palette lacks gives no string, and the field keeps its text, '@' included.
    const color = field.startsWith('@') ? palette[field.slice(1) as keyof Palette] : undefined
    return isString(color) ? color : field
  })
}
