import { type ReactNode, useCallback, useRef } from 'react'
import { tagError } from '~/client/crash'
import { named } from '~/client/log'
import { Offscreen, type OffscreenRef } from '~/component'
import { captureScreenshotOfView, deleteScreenshot } from '~/native/share'
import { useNavigation } from '~/navigation'
import { alert } from '~/platform/ui'
import { Themed, uiConfig } from '~/ui/uiConfig'

const log = named('activity/share')

/** `share` takes a picture of `card` and opens the preview with it; `offscreen` is where the card is drawn meanwhile. */
export function useShareCard(fileName: string, card: ReactNode): { offscreen: ReactNode; share: () => Promise<void> } {
  const navigation = useNavigation()
  const host = useRef<OffscreenRef>(null)
  const isDrawing = useRef(false)

  const share = useCallback(async () => {
    // a double tap would make two pictures, and nobody would delete the first
    if (isDrawing.current) return
    isDrawing.current = true
    try {
      const screenshot = await host.current?.withOffscreenContentRef(captureScreenshotOfView)
      if (!screenshot) return
      if (host.current && navigation.isFocused()) navigation.navigate('/activity/share', { fileName, screenshot })
      else deleteScreenshot(screenshot)
    } catch (error) {
      reportShareFailure(error)
    } finally {
      isDrawing.current = false
    }
  }, [fileName, navigation])

  const offscreen = card ? (
    <Offscreen ref={host}>
      <Themed ui={uiConfig.std}>{card}</Themed>
    </Offscreen>
  ) : null
  return { offscreen, share }
}

export function reportShareFailure(error: unknown, logger = log): void {
  logger.error(error)
  tagError(error)
  alert('Error', 'There was an error sharing this image.')
}
