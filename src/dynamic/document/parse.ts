/** Documents come from outside: what can't be read becomes absent, and the rest stays. */
import { isObject, isString } from '~/util/value'
import type { Card, Fields, Layout, Page, PageResponse, Pages, Section, Trigger, Typed } from './types'

/**
 * A body that is no object gives three absent groups instead of an error.
 */
export function parseResponse(body: unknown): PageResponse {
  const { pages, loadingStates, errorStates } = toFields(body) ?? {}
  return { pages: toPages(pages), loadingStates: toPages(loadingStates), errorStates: toPages(errorStates) }
}

/**
 * Calls itself through toSection for the children, and so reads the whole tree. What is no list
 * gives undefined; a list without a readable section gives [].
 */
export const parseSections = (list: unknown): Section[] | undefined => toObjects(list)?.flatMap(toSection)

export const toText = (value: unknown): string | undefined => (isString(value) ? value : undefined)
export const toNumber = (value: unknown): number | undefined => (typeof value === 'number' ? value : undefined)
export const toFields = (value: unknown): Fields | undefined => (isObject(value) ? value : undefined)
export const toObjects = (list: unknown): Fields[] | undefined =>
  Array.isArray(list) ? list.filter(isObject) : undefined
/**
 * An entry without a readable type stays, with the type ''; toSection, by contrast, drops such a
 * section.
 */
export const toTyped = (list: unknown): Typed[] | undefined =>
  toObjects(list)?.map((each) => ({ ...each, type: toText(each.type) ?? '' }))

function toPages(byPath: unknown): Pages | undefined {
  if (!isObject(byPath)) return undefined
  // A page that is no object is left out alone. In a Map, a path such as 'constructor' finds
  // nothing unless the document has it.
  return new Map(Object.entries(byPath).flatMap(([path, page]) => (isObject(page) ? [[path, toPage(path, page)]] : [])))
}

/**
 * Each part is read by itself, so a page keeps its layout even when its card can't be read.
 */
const toPage = (path: string, { card, layout, navigationOptions }: Fields): Page => ({
  card: isObject(card) ? toCard(path, card) : undefined,
  layout: isObject(layout) ? toLayout(layout) : undefined,
  navigationOptions: toFields(navigationOptions),
})

function toCard(path: string, { id, placement, sections: given }: Fields): Card | undefined {
  const sections = parseSections(given)
  // The id is only checked, not kept, as a card is known by its path. 7 will do as an id; '', 0 or
  // an object won't.
  const isNamed = Boolean(id) && typeof id !== 'object'
  // The type is tested and not the truth of the value, because 0 is a valid placement, before the
  // first child.
  return isNamed && sections?.length && typeof placement === 'number' ? { path, placement, sections } : undefined
}

/**
 * A single overlay and a list of them both become a list, and none at all becomes []. The status
 * bar is likewise always an object, though its sections may be absent.
 */
const toLayout = (layout: Fields): Layout => ({
  contentContainerStyle: layout.contentContainerStyle,
  initialVars: toFields(layout.initialVars),
  overlays: toObjects([layout.overlays].flat())?.map(({ sections, style }) => ({
    sections: parseSections(sections),
    style,
  })),
  safeAreaInset: toFields(layout.safeAreaInset),
  sections: parseSections(layout.sections),
  statusBar: { sections: parseSections(toFields(layout.statusBar)?.sections) },
  style: layout.style,
  toastSafeAreaInset: toFields(layout.toastSafeAreaInset),
  triggers: toTriggers(layout.triggers),
})

/**
 * Gives a list of one or none, so that flatMap drops what can't be read. Writing a field again
 * after the spread leaves it in its old place, and fields that were missing come in as undefined,
 * which JSON text doesn't show.
 */
function toSection(section: Fields): Section[] {
  const { props, type } = section
  if (!isObject(props) || !isString(type)) return []
  // the fields keep their order: a section's key is a hash of its text
  return [
    {
      ...section,
      actions: toTyped(section.actions),
      id: toText(section.id),
      props: { ...props, children: parseSections(props.children) },
      styleWhen: toFields(section.styleWhen),
      triggers: toTriggers(section.triggers),
      type,
      visibleWhen: toFields(section.visibleWhen),
    },
  ]
}

/**
 * A trigger without a list of actions gets [], whereas the actions of a section may stay
 * undefined.
 */
const toTriggers = (list: unknown): Trigger[] | undefined =>
  toTyped(list)?.map((trigger) => ({ ...trigger, actions: toTyped(trigger.actions) ?? [] }))
