/** Short ways for tests to write documents. */
import type { Action, Section } from '../document/types'

export const box = (id: string, ...children: Section[]): Section => ({ id, type: 'view', props: { children } })

export const words = (text: string, more: Partial<Section> = {}): Section => ({
  type: 'text',
  ...more,
  props: { text, ...more.props },
})

export const button = (name: string, ...actions: Action[]): Section => ({
  type: 'touchable',
  props: { children: [words(name)], style: { padding: 4 } },
  actions,
})

/** "a(b c) d" */
export const outline = (sections: readonly Section[] = []): string =>
  sections.map(({ id, props: { children } }) => (children?.length ? `${id}(${outline(children)})` : id)).join(' ')
