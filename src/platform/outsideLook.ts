import type { ComponentType, ReactNode } from 'react'

/** The app's words and pictures, handed to what a browser draws in place of widgets, lock screen and watch. */
export interface OutsideLook {
  /** Around everything below, which then follows the app into the night. */
  Theme: ComponentType<{ children: ReactNode }>
  label(trackTypeKey: string): string | undefined
  Icon: ComponentType<{ trackTypeKey: string }>
  /** Of a profile without a photo. */
  Avatar: ComponentType<{ type?: string; tintKey?: string }>
}
