import { useLocalConfig } from '~/component/model'
import { HeaderHint } from '~/kit/profile'

/** Points at the menu, once for a user with several babies. */
export function CompareBabyHistoryHint({ hasBabies }: { hasBabies: boolean }) {
  const { localConfig, onChange_localConfig: change } = useLocalConfig()
  return (
    <HeaderHint
      info="Tap here to easily compare the tracked sleep, feedings, and key events of two babies side-by-side"
      // settings that haven't loaded yet don't say that it was never shown
      isDue={hasBabies && localConfig !== null && !localConfig.isCompareBabyHistoryHint}
      onShow={() => change({ isCompareBabyHistoryHint: true })}
      pinSide="right"
      style={belowButtons}
      title="Compare baby history"
    />
  )
}

const belowButtons = { marginTop: 34, right: 4 } as const
