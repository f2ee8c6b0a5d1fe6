/*
 * Finds the latest recent activity logged by another caregiver whose kind has no card on this home
 * screen, and offers to add that card. The lookup runs again on each render from the props and the
 * signed-in user, so nothing about the question itself is kept in state. Accepting turns the kind
 * on. Declining adds it to the ignored kinds and then swaps the question for a short notice. The
 * card and the notice are plain display components that hold no state.
 */
import { useEffect, useState } from 'react'
import { named } from '~/client/log'
import type { TrackTypeKey } from '~/commons/types'
import { Button } from '~/component'
import { useFamilyUserz, useRootModel } from '~/component/model'
import { HiddenWarningConfig } from '~/model/userConfigTrack'
import { View } from '~/platform/ui'
import type { TrackSummary } from '~/track/types'
import { Caption, Title } from '~/ui/text'
import { useUi } from '~/ui/uiConfig'
import { getMostRecentHiddenTrack, toWhen } from './hiddenTrack'

const log = named('activity/HiddenTracksWarning')

interface Props {
  childKey: string | undefined
  familyKey: string | undefined
  familyUserConfig: Parameters<typeof HiddenWarningConfig.from>[0]
  /**
   * Serves both the one-day limit of the search and the wording of the time, so the two can't
   * disagree.
   */
  nowDt: Date
  trackSummary: TrackSummary | null
  /** All types that are on for the profile. */
  trackTypeKeyz: readonly TrackTypeKey[]
}

/** Asks whether to show a kind of activity that is off here, once another caregiver has recorded one. */
export function HiddenTracksWarning({
  childKey,
  familyKey,
  familyUserConfig,
  nowDt,
  trackSummary,
  trackTypeKeyz,
}: Props) {
  const rootModel = useRootModel()
  const { familyUserz } = useFamilyUserz({ familyKey })
  const [isNoticeShown, setNoticeShown] = useState(false)
  // The notice goes away after 5 seconds. The cleanup stops the timer if the component is removed
  // first.
  useEffect(() => {
    if (!isNoticeShown) return
    const timer = setTimeout(() => setNoticeShown(false), 5000)
    return () => clearTimeout(timer)
  }, [isNoticeShown])

  // Stands after all the hooks, because their order must be the same on each render, and before
  // the search, so that the notice wins over another hidden kind.
  if (isNoticeShown) return <Notice label="You can update your activity cards in your child's settings" />
  if (!childKey || !familyKey || !rootModel) return null
  const hidden = getMostRecentHiddenTrack({
    enabled: trackTypeKeyz,
    familyUserz,
    ignored: HiddenWarningConfig.from(familyUserConfig, childKey),
    nowDt,
    summary: trackSummary,
    userKey: rootModel.user().userKey,
  })
  if (!hidden) return null
  const { label, name, track } = hidden
  const config = rootModel.user().family(familyKey)?.familyUserConfig()
  const add = async () => config?.enableChildTrackType(track.trackTypeKey, childKey)
  // The notice comes only after the saving has succeeded: a rejection skips it and ends in the
  // catch of `orStay`.
  const ignore = async () => {
    await config?.ignoreChildHiddenWarningTrackType(track.trackTypeKey, childKey)
    setNoticeShown(true)
  }
  // the question stays when the answer could not be kept
  const orStay = (action: () => Promise<unknown>) => () =>
    void action().catch((error) => log.warn('changing the cards failed', error))
  return (
    <InfoCard
      buttonPrimary={{ label: 'Add card', onPress: orStay(add) }}
      buttonSecondary={{ label: 'Not now', onPress: orStay(ignore) }}
      message={`${name} logged a ${label} activity ${toWhen(track.beginDt, nowDt)}, but you don't have this card turned on. Do you want to add it to see what they logged?`}
      title={`Add ${label} Activity?`}
    />
  )
}

interface CardButton {
  label?: string
  onPress: () => void
}
interface InfoCardProps {
  title: string
  message: string
  /**
   * A button that is left out isn't drawn.
   */
  buttonPrimary?: CardButton
  buttonSecondary?: CardButton
}

export function InfoCard({ buttonPrimary, buttonSecondary, message, title }: InfoCardProps) {
  const ui = useUi()
  const { kuviBlueWhite, whiteSurface } = ui.color
  // Shared by both buttons. The secondary one overrides the background and text colours. Since
  // `style` comes after the spread, a caller can replace the default label but not the look.
  const button = {
    borderColor: kuviBlueWhite,
    borderRadius: 6,
    borderWidth: 1,
    fontSize: 14,
    minHeight: 36,
    paddingHorizontal: 14,
    paddingVertical: 4,
  } as const
  return (
    <View style={[card, { backgroundColor: whiteSurface, borderColor: kuviBlueWhite }]} testID="hiddenWarning">
      <Title>{title}</Title>
      <Caption lineHeight={18}>{message}</Caption>
      <View style={{ flexDirection: 'row', gap: 16, justifyContent: 'flex-end' }}>
        {buttonSecondary && (
          <Button
            label="Cancel"
            secondary
            {...buttonSecondary}
            style={{ ...button, backgroundColor: whiteSurface, color: kuviBlueWhite }}
          />
        )}
        {buttonPrimary && <Button label="OK" {...buttonPrimary} style={button} />}
      </View>
    </View>
  )
}

/**
 * The polite live region lets a screen reader announce the text without interrupting what it is
 * saying.
 */
export function Notice({ label }: { label: string }) {
  const ui = useUi()
  return (
    <View accessibilityLiveRegion="polite" style={[pill, { backgroundColor: ui.color.kuviBlueWhite }]}>
      <Caption center color="whiteSurface" lineHeight={18} weight="medium">
        {label}
      </Caption>
    </View>
  )
}

/**
 * Only what doesn't depend on the theme is here; the colours are added while rendering.
 */
const card = { borderRadius: 14, borderWidth: 1, gap: 10, marginBottom: 16, marginHorizontal: 16, padding: 16 } as const
const pill = {
  borderRadius: 24,
  marginBottom: 20,
  marginHorizontal: 20,
  paddingHorizontal: 16,
  paddingVertical: 8,
} as const
