/*
 * Shows parts that display rather than edit: totals, tinted icons, a framed card, a toast message
 * and a picture drawn from offscreen content. Most of it is fixed sample data. The exception is
 * the picture, which goes from the Offscreen ref through captureView into state and from there
 * into an Image.
 */
import { useRef, useState } from 'react'
import {
  Button,
  FillAspectRatio,
  FixedRow,
  MultiImage,
  Offscreen,
  type OffscreenRef,
  OverlayFrame,
  SectionListHeader,
} from '~/component'
import { useNavigation } from '~/navigation'
import { captureView, Image, View } from '~/platform/ui'
import { layers } from '~/static'
import { getImageProps } from '~/track/getImageProps'
import type { IconColorKey } from '~/ui/palette'
import { Body } from '~/ui/text'
import { useUi } from '~/ui/uiConfig'
import { Group, Loose } from './Group'

export function DisplayGallery() {
  // Kept whole as well as taken apart, since getImageProps wants the full ui object while the
  // styles need just its colors.
  const ui = useUi()
  const { color } = ui
  const navigation = useNavigation()
  // Gives the draw button its way to the Offscreen content, which is mounted further down. While
  // the ref is null the optional call yields undefined, and no picture appears.
  const offscreen = useRef<OffscreenRef>(null)
  // Holds the uri of the last capture. It starts undefined, which keeps the Image out of the tree
  // until a capture has resolved.
  const [picture, setPicture] = useState<string>()
  // Adds a tint key to the layers of a section icon and resolves both against the current ui:
  // icon('sleep', 'lilacIcon') reads the layers of 'section/sectionicon_sleep'.
  const icon = (name: 'diaper' | 'sleep', bgTintColorKey: IconColorKey) =>
    getImageProps({ ...layers(`section/sectionicon_${name}`), bgTintColorKey }, ui)
  return (
    <>
      <Group rows title="Totals">
        <FixedRow label="Total" value={['120 mL', '4.1 fl oz']} />
        <FixedRow label="Nothing yet" value={null} />
        <SectionListHeader label="Yesterday" />
      </Group>
      <Group title="Pictures">
        <Loose>
          <MultiImage imageProps={icon('diaper', 'softBlueIcon')} style={{ height: 48, width: 48 }} />
          <MultiImage imageProps={icon('sleep', 'lilacIcon')} style={{ height: 48, width: 48 }} />
          <FillAspectRatio style={{ aspectRatio: 1, backgroundColor: color.grayLight, height: 60, width: 100 }}>
            <View style={{ backgroundColor: color.softGreenIcon, flex: 1 }} />
          </FillAspectRatio>
        </Loose>
      </Group>
      <Group title="Card">
        <OverlayFrame
          label="Mar 5, 2025"
          labelDetail="Edit"
          onPressClose={() => {}}
          onPressDetail={() => {}}
          style={{ marginHorizontal: 16 }}
        >
          <Body>Weight 4.2 kg</Body>
        </OverlayFrame>
      </Group>
      <Group title="Messages and pictures for sharing">
        <View style={{ gap: 12, marginHorizontal: 16 }}>
          <Button
            label="Show a message"
            onPress={() => navigation.setParams({ toast: 'Invitation Sent' })}
            secondary
            style={{ borderWidth: 1 }}
          />
          <Button
            label="Draw a picture"
            onPress={async () => setPicture(await offscreen.current?.withOffscreenContentRef(captureView))}
            secondary
            style={{ borderWidth: 1 }}
          />
          {picture && (
            <Image accessibilityLabel="The picture" source={{ uri: picture }} style={{ height: 100, width: 180 }} />
          )}
        </View>
        <Offscreen ref={offscreen} style={{ backgroundColor: color.softBlue, height: 100, padding: 16, width: 180 }}>
          <Body>Drawn beside the screen</Body>
        </Offscreen>
      </Group>
    </>
  )
}
