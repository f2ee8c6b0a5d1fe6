export interface PictureData {
  /** Asset name → drawing. A layered one gives three pictures: its name followed by "base", "bg" or "outline". */
  readonly names: {
    readonly layered: { readonly [name: string]: string }
    /** Lines only. */
    readonly single: { readonly [name: string]: string }
    /** Filled with the one colour. */
    readonly solid: { readonly [name: string]: string }
    /** Filled lightly, so that the lines within show. */
    readonly shaded: { readonly [name: string]: string }
  }
  readonly sources: {
    readonly [source: string]: { readonly size?: number; readonly fill: string; readonly line: string }
  }
}
