/** Changes of a section tree. What they don't touch stays the same object, and so isn't drawn again. */
import { named } from '~/client/log'
import type { Fields, Section } from './types'

const log = named('dynamic/edit')

type Sections = readonly Section[]
export type Edit = (sections: Sections) => Sections

export const remove = (ids: readonly unknown[]): Edit => edit(ids, () => [])

export const replace = (id: unknown, fetched: Sections): Edit => edit([id], () => fetched)

export function insertAtPlacement({ id, type }: Fields, fetched: Sections): Edit {
  switch (type) {
    case 'before':
      return edit([id], (section) => [...fetched, section])
    case 'after':
      return edit([id], (section) => [section, ...fetched])
    case 'firstChild':
      return edit([id], (section) => [withChildren(section, [...fetched, ...(section.props.children ?? [])])])
    case 'lastChild':
      return edit([id], (section) => [withChildren(section, [...(section.props.children ?? []), ...fetched])])
    default:
      log.warn('insertAtPlacement: unknown placement type', type)
      return (sections) => sections
  }
}

/** Puts what `change` gives in the place of every section with one of these ids, without looking into it. */
function edit(ids: readonly unknown[], change: (section: Section) => Sections): Edit {
  const walk: Edit = (sections) => {
    const next = sections.flatMap((section) => {
      if (section.id && ids.includes(section.id)) return change(section)
      const { children } = section.props
      const below = children && walk(children)
      return below && below !== children ? withChildren(section, below) : section
    })
    return next.length === sections.length && next.every((each, i) => each === sections[i]) ? sections : next
  }
  return walk
}

const withChildren = (section: Section, children: Sections): Section => ({
  ...section,
  props: { ...section.props, children },
})
