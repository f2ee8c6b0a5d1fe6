/*
 * Decides when to ask for a store rating and draws the bar that asks. An effect checks each new
 * config and, if the rules allow it, calls `show`; the bar itself follows `promptVisible` in the
 * shared config, not local state. The spacer reads the same flag, so the bar and the room for it
 * come and go together.
 */
import { useEffect, useRef } from 'react'
import { named } from '~/client/log'
import { tagEvent } from '~/client/tag'
import { shadow } from '~/component/basic/shadow'
import { useRateAppConfig } from '~/component/model'
import { shouldEnableRateAppPrompt } from '~/model/engagement/rateApp'
import { openAppStoreReview, versionCode } from '~/native/device'
import { Image, View } from '~/platform/ui'
import { image } from '~/static'
import { Caption, Title } from '~/ui/text'
import { TouchableView } from '~/ui/touchable'
import { plat, useUi } from '~/ui/uiConfig'
import { char } from '~/util/char'
import { now } from '~/util/clock'

const log = named('activity/component/RateAppOverlay')

/** Asks those who have used the app for a while to rate it; stays until they answer. */
export function RateAppOverlay() {
  const {
    onAcceptRateAppPrompt: accept,
    onCancelRateAppPrompt: cancel,
    onShowRateAppPrompt: show,
    rateAppConfig,
  } = useRateAppConfig()
  // a value that was there from the start waits for the next change
  const seen = useRef(rateAppConfig)
  // Compares by identity, so one config object is checked at most once, even if the effect runs
  // again because `show` has changed. A config that arrives after the first render differs from
  // the initial undefined and is checked at once.
  useEffect(() => {
    if (!rateAppConfig || seen.current === rateAppConfig) return
    seen.current = rateAppConfig
    log.debug(JSON.stringify(rateAppConfig))
    if (!shouldEnableRateAppPrompt(rateAppConfig, now().getTime(), versionCode)) return
    // Reached only when the prompt is really requested, so refused checks aren't counted.
    tagEvent('prompt_rateApp')
    void show()
  }, [rateAppConfig, show])

  const ui = useUi()
  if (!rateAppConfig?.promptVisible) return null
  const light = ui.std.color.whiteSurface
  // The acceptance is recorded after the store call has finished; if that call fails, the prompt
  // isn't marked as accepted.
  const rate = async () => {
    await openAppStoreReview()
    await accept()
  }
  return (
    <View style={[bar, { backgroundColor: ui.color.kuviBlueLight }, shadow(ui, 0.33)]} testID="rateApp">
      <TouchableView
        accessibilityLabel="Close"
        onPress={() => void cancel()}
        style={closeButton}
        tagClick="cancel_rateApp"
      >
        <Image source={image('symbol_close')} style={{ height: 24, tintColor: light, width: 24 }} />
      </TouchableView>
      <View style={{ flex: 1, justifyContent: 'center', minWidth: 0, paddingVertical: 6 }}>
        <Title style={{ color: light }}>Loving the Kuvi app?</Title>
        <Caption style={{ color: light }}>{`Rate us on the ${plat('App', 'Play')}${char.nbsp}Store`}</Caption>
      </View>
      <TouchableView
        onPress={() => void rate()}
        style={{ justifyContent: 'center', paddingHorizontal: 12 }}
        tagClick="rate_rateApp"
      >
        <View style={[pill, { backgroundColor: light }]}>
          <Caption numberOfLines={1} style={{ color: ui.std.color.kuviBlueLight }} weight="medium">
            Let’s do it
          </Caption>
        </View>
      </TouchableView>
    </View>
  )
}

/** Keeps the end of the list clear of the bar. */
export function RateAppSpace() {
  // The bar's 57 points plus 16 give 73: 8 for its distance from the bottom and 8 of air above it.
  const { rateAppConfig } = useRateAppConfig()
  return rateAppConfig?.promptVisible ? <View style={{ height: bar.minHeight + 16 }} /> : null
}

/**
 * `minHeight` also sets the size of the spacer above.
 */
const bar = {
  borderRadius: 4,
  bottom: 8,
  flexDirection: 'row',
  left: 8,
  minHeight: 57,
  position: 'absolute',
  right: 8,
} as const
const closeButton = { justifyContent: 'center', paddingHorizontal: 12 } as const
const pill = { borderRadius: 6, paddingHorizontal: 12, paddingVertical: 8 } as const
