import { useLocalConfig } from '~/component/model'
import type { Style } from '~/ui/style'
import { HeaderHint } from './HeaderHint'

/** Set for whoever gets a second kind of profile; each is shown once. */
export type HintKey = 'showParentTrackingHint' | 'showBabyTrackingHint'

export interface ChildSwitcherHintProps {
  /** In the user's settings. */
  configKey?: HintKey
  /** The screen shows its data; the bubble would point at nothing before. */
  isReady: boolean
  title?: string
  info?: string
  style?: Style
}

/** A bubble that points at the name in the header: there is another profile behind it. */
export function ChildSwitcherHint({
  configKey = 'showParentTrackingHint',
  info = 'Tap your baby name to switch to your postpartum health tracker.',
  isReady,
  style,
  title = 'Postpartum Tracking',
}: ChildSwitcherHintProps) {
  const { localConfig, onChange_localConfig: change } = useLocalConfig()
  const isDue = isReady && Boolean(localConfig?.[configKey])
  return <HeaderHint {...{ info, isDue, style, title }} onShow={() => change({ [configKey]: null })} />
}
