import type { TextStyle } from '~/platform/ui'

/** Texts of the string table with other entries or styled parts inserted. */
export type Part = string | Tmpl
export type Tmpl = TmplList | TmplRef | TmplStyled

export class TmplList {
  constructor(readonly v: readonly Part[]) {}
}
/** Another entry of the table, looked up when the text is drawn. */
export class TmplRef {
  constructor(readonly path: string) {}
}
export class TmplStyled {
  constructor(
    readonly style: TextStyle,
    readonly v: Part,
  ) {}
}
export const isTmpl = (value: unknown): value is Tmpl =>
  value instanceof TmplList || value instanceof TmplRef || value instanceof TmplStyled

const list = (texts: TemplateStringsArray, ...parts: Part[]) =>
  new TmplList(texts.flatMap((text, i) => [text, parts[i] ?? '']).filter((part) => part !== ''))

export const tmpl = Object.assign(list, {
  t: (path: string) => new TmplRef(path),
  i: (part: Part) => new TmplStyled({ fontStyle: 'italic' }, part),
})
