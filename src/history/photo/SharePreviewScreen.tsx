import { useEffect, useRef } from 'react'
import { tagError } from '~/client/crash'
import { named } from '~/client/log'
import { Button, FillAspectRatio, type NavigationOptions } from '~/component'
import { reportShareFailure } from '~/kit/share'
import { deleteScreenshot, type Screenshot, shareScreenshot } from '~/native/share'
import type { ScreenProps } from '~/navigation'
import { Image } from '~/platform/ui'
import { close, DarkPage, darkHeader } from './darkPage'

type Props = ScreenProps<'/activity/share'>
const log = named('activity/PhotoScreen/SharePreviewScreen')

/** Shows the picture that another screen has taken of its card, and hands it on. */
export function SharePreviewScreen({ navigation, route }: Props) {
  const { fileName, screenshot } = route.params
  const isSharing = useRef(false)
  // the picture goes with the page, by whichever way that is left
  useEffect(() => () => discard(screenshot), [screenshot])

  const share = async () => {
    if (isSharing.current) return
    isSharing.current = true
    try {
      const { complete } = await shareScreenshot(screenshot, fileName)
      if (complete) return close(navigation)
    } catch (error) {
      reportShareFailure(error, log)
    }
    isSharing.current = false
  }

  return (
    <DarkPage>
      <FillAspectRatio style={{ aspectRatio: screenshot.width / screenshot.height, flex: 1, margin: 16 }}>
        <Image accessibilityLabel="The picture to share" source={screenshot} style={picture} testID="sharePreview" />
      </FillAspectRatio>
      <Button label="Share" onPress={share} style={button} tagClick="share_sharePreview" testID="share" />
    </DarkPage>
  )
}

SharePreviewScreen.navigationOptions = ({ navigation }: Props): NavigationOptions => ({
  ...darkHeader(navigation, 'close_sharePreview'),
  title: 'Preview',
})

function discard(screenshot: Screenshot) {
  try {
    deleteScreenshot(screenshot)
  } catch (error) {
    log.error(error)
    tagError(error)
  }
}

const picture = { borderRadius: 8, height: '100%', width: '100%' } as const
const button = { marginBottom: 16, marginHorizontal: 16 } as const
