/*
 * Maps picture names to image sources; a name without an entry gives undefined.
 */
import type { ImageSource } from '../image'

export const pictures: { readonly [name: string]: ImageSource | undefined } = {}
