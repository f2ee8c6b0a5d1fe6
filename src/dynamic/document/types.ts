/** The documents that pages and cards are made of. `server/README.md` describes them for whoever writes one. */

/** Named values as a document gives them; whoever reads one looks at what it is. */
export type Fields = Readonly<Record<string, unknown>>

/** An action, a modification, a placement or a trigger: its type says which fields it has. */
export type Typed = Fields & { readonly type: string }
export type Action = Typed
export type Trigger = Typed & { readonly actions: readonly Action[] }

export interface Section {
  readonly id?: string
  readonly type: string
  readonly props: Fields & { readonly children?: readonly Section[] }
  readonly actions?: readonly Action[]
  readonly triggers?: readonly Trigger[]
  readonly visibleWhen?: Fields
  readonly styleWhen?: Fields
}

export interface Overlay {
  readonly style?: unknown
  readonly sections?: readonly Section[]
}

export interface Layout {
  readonly sections?: readonly Section[]
  readonly style?: unknown
  readonly contentContainerStyle?: unknown
  readonly safeAreaInset?: Fields
  readonly toastSafeAreaInset?: Fields
  readonly overlays?: readonly Overlay[]
  readonly statusBar?: { readonly sections?: readonly Section[] }
  readonly triggers?: readonly Trigger[]
  readonly initialVars?: Fields
}

export interface Card {
  /** Of its page. Tells cards apart: the id that a document gives may be another's, if somebody copied that. */
  readonly path: string
  readonly sections: readonly Section[]
  /** Among the home screen's own cards: from the start, or, when negative, from the end. */
  readonly placement: number
}

/** Also what stands in for a page while it loads or after it has failed. */
export interface Page {
  readonly navigationOptions?: Fields
  readonly layout?: Layout
  readonly card?: Card
}

/** By path, or by a pattern of paths. */
export type Pages = ReadonlyMap<string, Page>

export interface PageResponse {
  readonly pages?: Pages
  readonly loadingStates?: Pages
  readonly errorStates?: Pages
}
