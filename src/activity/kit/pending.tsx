/** Members of the kit whose own modules are still being written: their properties, so that editors can already be built on them. */
import type { ComponentType, ReactNode, Ref } from 'react'
import type { ByName, Photo, Track } from '~/commons/types'
import type { ImageLayer } from '~/component/display'
import type { EditorProps } from '~/component/protocol'
import type { ImageSource } from '~/static'
import type { Style } from '~/ui/style'
import type { TouchableViewProps } from '~/ui/touchable'
import type { Ui } from '~/ui/uiConfig'

type ByState<T> = { readonly true?: T; readonly false?: T }
interface ToggleProps extends Omit<TouchableViewProps, 'children' | 'style'> {
  value?: boolean | null | undefined
  onChange?: ((value: boolean) => void) | undefined
  label?: string | undefined
  style?: Style
}
export interface ToggleButtonProps extends ToggleProps {
  children?: ReactNode
  valueStyle?: ByState<Style>
}
export interface ToggleImageButtonProps extends ToggleProps {
  imageSource?: ImageSource
  imageStyle?: Style
  valueImageStyle?: ByState<Style>
  imageContainerStyle?: Style
  valueImageContainerStyle?: ByState<Style>
  large?: boolean
  /** Layers in place of the picture. */
  imageProps?: readonly ImageLayer[]
  valueImageProps?: ByState<readonly Partial<ImageLayer>[]>
}
export interface ToggleGroupProps {
  data: readonly ToggleButtonProps[]
  error?: ReactNode
  errorStyle?: Style
  itemStyle?: Style
  style?: Style
  ui?: Ui | undefined
}
export interface ToggleImageGroupProps {
  data: readonly ToggleImageButtonProps[]
  itemStyle?: Style
  large?: boolean
  style?: Style
  ui?: Ui | undefined
}
export interface RadioEditorGroupProps {
  data: readonly { value: string; label?: string; disabled?: boolean; getImageProps?: (ui: Ui) => readonly ImageLayer[] }[]
  value?: readonly string[] | null
  onChange?: (value: string[] | null) => void
  disabled?: boolean
  editing?: boolean
  onEditing?: (open: boolean) => void
  labelStyle?: Style
  tagClick?: string
  style?: Style
  ui?: Ui | undefined
}
export interface PhotoEditorProps extends Pick<EditorProps<Photo>, 'value' | 'onChange' | 'error' | 'tagClickEdit' | 'testID' | 'ui'> {
  onPress?: (() => void) | undefined
  route: { readonly params?: object | undefined }
  labelAdd?: string
  labelEdit?: string
  tagClick?: string
  imageStyle?: Style
  style?: Style
}
export interface SetValue {
  readonly key: string
  readonly info?: string
  readonly isMatchInfo?: boolean
  readonly [field: string]: unknown
}
interface SearchListBase {
  data?: readonly SetValue[] | null
  matchRecent?: (item: SetValue) => boolean
  labelNew?: string
  labelRecent?: string
  labelAll?: string
  placeholder?: string
  tagBase?: string
  renderItemIcon?: (item: { key: string; value: boolean }) => ReactNode
  autoCapitalize?: 'none' | 'sentences' | 'words' | 'characters'
  style?: Style
  ref?: Ref<{ reset(): void }>
  ui?: Ui | undefined
}
export interface SearchListProps extends SearchListBase {
  value?: string | null
  onChange?: (value: string | null) => void
  onDone?: () => void
}
export interface SearchListMultiProps extends SearchListBase {
  value?: readonly string[] | null
  onChange?: (value: string[] | null) => void
}

/** Says so where it is drawn, instead of looking like an empty field. */
function pending<P extends object>(name: string): ComponentType<P> {
  return Object.assign(() => `${name} is still to come`, { displayName: name })
}

export const PhotoEditor = pending<PhotoEditorProps>('PhotoEditor')
export const SearchList = pending<SearchListProps>('SearchList')
export const SearchListMulti = pending<SearchListMultiProps>('SearchListMulti')
export const ToggleButton = pending<ToggleButtonProps>('ToggleButton')
export const ToggleGroup = pending<ToggleGroupProps>('ToggleGroup')
export const ToggleImageButton = pending<ToggleImageButtonProps>('ToggleImageButton')
export const ToggleImageGroup = pending<ToggleImageGroupProps>('ToggleImageGroup')
export const RadioEditorGroup = pending<RadioEditorGroupProps>('RadioEditorGroup')

type SetValuez<Name extends string> = { [K in Name]?: readonly SetValue[] | null }
export type WithTrackSetValuez = <P extends SetValuez<Name>, Name extends string>(
  Component: ComponentType<P>,
  name: Name,
  setKey: string,
  baseValuez?: readonly string[],
) => ComponentType<Omit<P, Name>>
export type WithRecentTrackSetValuez = <P extends { [K in Name]?: ByName<object> | null }, Name extends string>(
  Component: ComponentType<P>,
  name: Name,
  setKey: string,
) => ComponentType<Omit<P, Name>>

interface TimerFormProps {
  form: { readonly [K in keyof Track]?: Track[K] | null }
  onMerge: (patch: object) => void
}
export const PumpTimerForm = pending<TimerFormProps>('PumpTimerForm')
export const SleepTimerForm = pending<TimerFormProps>('SleepTimerForm')
