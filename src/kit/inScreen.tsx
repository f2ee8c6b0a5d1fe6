import type { ReactNode } from 'react'
import { Screen } from '~/ui/Screen'

/** The `frame` of `Loaded` for a page whose form draws its own screen. */
export const inScreen = (notice: ReactNode): ReactNode => <Screen>{notice}</Screen>
