/*
 * Looks up dotted key paths in the string table and turns the entry found into plain text or into
 * React nodes. Both translators share one lookup and differ in their renderer, which descends
 * through nested templates and goes back to its translator for a reference to another entry.
 * References that form a circle would therefore recurse without end.
 */
import { createElement, type ReactNode } from 'react'
import { Text } from '~/platform/ui'
import { isObject } from '~/util/value'
import { type StringTree, strings } from './strings'
import { isTmpl, type Part, type Tmpl, TmplList, TmplRef, TmplStyled } from './template'

/** Takes a key path as a template (`` t`error.${field}.${code}` ``) or as texts to join with "."; absent when nothing is found. */
export type Translator<T> = (path: TemplateStringsArray | string, ...rest: string[]) => T | undefined

const translator =
  <T>(render: (entry: Part) => T | undefined, table: StringTree): Translator<T> =>
  (path, ...rest) => {
    const keyPath =
      typeof path === 'string' ? [path, ...rest].join('.') : path.map((text, i) => text + (rest[i] ?? '')).join('')
    const entry = find(table, keyPath)
    return entry === undefined ? undefined : render(entry)
  }

/** Plain text. */
export const translateText: Translator<string> = translator(renderText, strings)
/** Text with its styled parts, for display. */
export const translateRich: Translator<ReactNode> = translator(renderRich, strings)
/** @public */
export { translateRich as tr, translateText as t, translateText as translate }

function find(table: StringTree, keyPath: string): string | Tmpl | undefined {
  let node: StringTree[string] | undefined = table
  for (const key of keyPath.split('.')) {
    // An empty key ends the walk at the node reached so far: `data.examplePhone.` still gives the
    // phone text, while `error..form` stops at the group `error` and gives nothing.
    if (key === '') break
    // own entries only: an error code "constructor" has no text
    node = isObject(node) && !isTmpl(node) && Object.hasOwn(node, key) ? (node as StringTree)[key] : undefined
    if (node === undefined) return undefined
  }
  return typeof node === 'string' || isTmpl(node) ? node : undefined
}

function renderText(entry: Part): string | undefined {
  if (entry instanceof TmplList) return entry.v.map((part) => renderText(part) ?? '').join('')
  if (entry instanceof TmplRef) return translateText(entry.path)
  if (entry instanceof TmplStyled) return renderText(entry.v)
  return entry
}

function renderRich(entry: Part): ReactNode {
  // Spread as separate children, since React would ask for a key on each element of an array.
  if (entry instanceof TmplList) return createElement(Text, null, ...entry.v.map(renderRich))
  if (entry instanceof TmplRef) return translateRich(entry.path)
  if (entry instanceof TmplStyled) return createElement(Text, { style: entry.style }, renderRich(entry.v))
  return entry
}
