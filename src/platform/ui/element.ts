import type { ReactNode } from 'react'
import * as toolkit from 'react-native'

/** A plain element of the page that takes the toolkit's styles; the toolkit's types, made for phones, don't know it. */
export const createElement = (
  toolkit as unknown as { unstable_createElement: (type: string, props: object) => ReactNode }
).unstable_createElement
