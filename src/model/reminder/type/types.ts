import type { Track } from '~/commons/types'
import type { NavTarget } from '~/navigation/target'
import type { ImageLayer, ImagePropsOptions } from '~/track/types'
import type { Ui } from '~/ui/uiConfig'

/** A reminder as a row of the list. */
export interface ReminderDetail {
  key: string | undefined
  label: string
  detail: string
  disabled?: boolean
  name?: string | null
  getImageProps: (ui: Ui, options?: ImagePropsOptions) => ImageLayer[]
}

export interface ReminderDetailOptions {
  childz?: readonly unknown[] | null
  /** The newest first; absent when the profile or the activity is gone. */
  trackz?: readonly Track[]
}
export interface ReminderSectionNext {
  body: string
  key: string
  name?: string
  navTarget: NavTarget
}
