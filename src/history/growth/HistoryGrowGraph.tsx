import { useEffect, useEffectEvent } from 'react'
import type { Track } from '~/commons/types'
import { OverlayFrame } from '~/component'
import { NoteIndicator } from '~/kit/detail'
import { GenderPrompt } from '~/kit/share'
import { useTrackLinks } from '~/kit/trackList'
import { useNavigation } from '~/navigation'
import type { ProfileParams } from '~/navigation/params'
import { backHandler, SafeAreaView, View } from '~/platform/ui'
import { useUi } from '~/ui/uiConfig'
import { GrowGraph } from './GrowGraph'
import { type Growth, toAgeDays, toPrompt, toSummary } from './measurements'
import { GrowthSourceButton, SummaryLines } from './SummaryLines'

interface Props {
  growth: Growth
  profile: ProfileParams
  selected: Track | undefined
  /** False for the one that the screen opens with, which takes no Back: nobody has opened anything to close. */
  isOwnSelection: boolean
  onSelect: (trackKey: string | undefined) => void
}

/** The chart with the card of the chosen measurement, and the question for what it lacks. */
export function HistoryGrowGraph(props: Props) {
  const { growth, onSelect, profile, selected } = props
  const { childKey, familyKey } = profile
  const { color } = useUi()
  const navigation = useNavigation()
  const prompt = toPrompt(growth.child, growth.nowDt)
  return (
    <SafeAreaView safeAreaInset={{ top: 'skip' }} style={{ flex: 1 }}>
      {prompt && (
        <GenderPrompt
          labelAdd={prompt.label}
          onPressAdd={() => navigation.navigate('/account/family/child/basic', { childKey, familyKey })}
          style={{ backgroundColor: color.creamDim }}
        >
          {prompt.text}
        </GenderPrompt>
      )}
      {toAgeDays(growth.child, growth.nowDt) !== undefined && (
        <View style={{ flex: 1 }}>
          <GrowGraph
            growth={growth}
            onPressDot={(track) => onSelect(track === selected ? undefined : track.key)}
            selected={selected}
          />
          {selected && <SummaryCard {...props} selected={selected} />}
        </View>
      )}
    </SafeAreaView>
  )
}

function SummaryCard({ growth, isOwnSelection, onSelect, profile, selected }: Props & { selected: Track }) {
  const navigation = useNavigation()
  const { openEditor } = useTrackLinks(profile)
  const summary = toSummary(selected, growth, useUi())
  const close = useEffectEvent(() => onSelect(undefined))
  useEffect(() => {
    if (!isOwnSelection) return
    return backHandler.add(() => {
      // with an editor over the chart, Back is the editor's
      if (!navigation.isFocused()) return false
      close()
      return true
    })
  }, [isOwnSelection, navigation])
  return (
    <OverlayFrame
      accessibilityLiveRegion="polite"
      label={summary.date}
      labelDetail="Edit"
      onPressClose={() => onSelect(undefined)}
      onPressDetail={() => openEditor(selected)}
      style={{ bottom: 48, position: 'absolute', right: 8 }}
      tagClickClose="closeSummary_growHistory"
      tagClickDetail="detailSummary_growHistory"
      testID="growSummary"
    >
      <SummaryLines size={14} summary={summary} />
      {summary.percentilez.length > 0 && <GrowthSourceButton style={{ marginTop: 8 }} tagClick="source_growHistory" />}
      {selected.note ? <NoteIndicator /> : null}
    </OverlayFrame>
  )
}
