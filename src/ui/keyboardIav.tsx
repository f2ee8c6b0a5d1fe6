import type { ReactNode } from 'react'
import { os } from '~/native/device'
import type { Os } from '~/platform'
import { keyboard, InputAccessoryView as PlatformIav, View } from '~/platform/ui'
import { partitionStyle, type Style, setDisplay } from './style'
import { Body } from './text'
import { TouchableView, type TouchableViewProps } from './touchable'
import { plat, useUi } from './uiConfig'

export interface InputAccessoryViewProps {
  /** The bar shows while a text field that names it is in edit; "none" is no bar's name. */
  nativeID: string
  disablePlatformOS?: Os | readonly Os[]
  style?: Style
  children?: ReactNode
}

/** A strip of buttons above the keyboard. */
export function InputAccessoryView({ nativeID, disablePlatformOS = [], style, children }: InputAccessoryViewProps) {
  const ui = useUi()
  if ([disablePlatformOS].flat().includes(os)) return null
  const look = { backgroundColor: ui.config.dark ? ui.color.warmNeutral : ui.color.grayLight, ...bar }
  return (
    <PlatformIav nativeID={nativeID}>
      <View style={[look, style]}>{children}</View>
    </PlatformIav>
  )
}

const bar = { flexDirection: 'row', height: 48, paddingHorizontal: 8, width: '100%' } as const

export interface AccessoryButtonProps extends TouchableViewProps {
  label?: string
}

/** A button in such a strip. */
export function IavButton({ label, style, children: _, ...props }: AccessoryButtonProps) {
  const [textStyle, touchStyle] = partitionStyle(style, 'text')
  return (
    <TouchableView {...props} style={[button, touchStyle]}>
      <Body center style={textStyle} weight="medium">
        {label}
      </Body>
    </TouchableView>
  )
}

const button = {
  alignItems: 'center',
  justifyContent: 'center',
  minHeight: 44,
  minWidth: 44,
  paddingHorizontal: 8,
  paddingVertical: 2,
  touchBorderless: true,
} as const

/** Android's own back key closes the keyboard, so only iOS needs the button. */
export function DismissKeyboardButton({ style, ...props }: AccessoryButtonProps) {
  return (
    <IavButton
      label="Done"
      tagClick="done_keyboard"
      onPress={keyboard.dismiss}
      {...props}
      style={[style, setDisplay(plat(true, false))]}
    />
  )
}

/** The bar with "Done", which text fields name unless they are told otherwise. Every screen mounts one. */
export function DismissKeyboardIav() {
  return (
    <InputAccessoryView nativeID={DismissKeyboardIav.nativeID} disablePlatformOS="android">
      <View style={{ flex: 1 }} />
      <DismissKeyboardButton />
    </InputAccessoryView>
  )
}
DismissKeyboardIav.nativeID = 'DismissKeyboardIav'
