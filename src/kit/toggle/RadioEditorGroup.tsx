import { Fragment } from 'react'
import { type ImageLayers, MultiImage, RadioEditor, type RadioEditorProps } from '~/component'
import { View, type ViewProps } from '~/platform/ui'
import { Sep } from '~/ui/Sep'
import { type Ui, useUi } from '~/ui/uiConfig'
import { GroupError } from './GroupError'

export interface RadioEditorItem extends Omit<RadioEditorProps, 'value' | 'onChange' | 'icon'> {
  value: string
  getImageProps?: (ui: Ui) => ImageLayers
}
export interface RadioEditorGroupProps
  extends Omit<ViewProps, 'children'>,
    Pick<RadioEditorProps, 'disabled' | 'labelStyle' | 'error' | 'onEditing' | 'tagClick' | 'tagClickEdit'> {
  data: readonly RadioEditorItem[]
  value?: readonly string[] | null
  /** Gets null when nothing is left. */
  onChange?: (value: string[] | null) => void
  editing?: boolean
}

/** Any number of a few things, a row each. */
export function RadioEditorGroup({
  data,
  disabled,
  editing,
  error,
  labelStyle,
  onChange,
  onEditing,
  tagClickEdit,
  tagClick = tagClickEdit,
  value,
  ...props
}: RadioEditorGroupProps) {
  const ui = useUi()
  return (
    <View {...props}>
      {data.map(({ getImageProps, value: key, ...row }) => (
        <Fragment key={key}>
          <Sep />
          <RadioEditor
            editing={editing}
            labelStyle={labelStyle}
            onEditing={onEditing}
            tagClick={tagClick}
            {...row}
            disabled={disabled || row.disabled}
            icon={getImageProps && <MultiImage imageProps={getImageProps(ui)} style={icon} />}
            label={row.label ?? key}
            onChange={onChange && (() => onChange(toggleOf(data, value, key)))}
            value={value?.includes(key) ?? false}
          />
        </Fragment>
      ))}
      <GroupError>{error}</GroupError>
    </View>
  )
}

/** In the order of the rows, whatever the order of the presses. */
export function toggleOf(
  data: readonly { value: string }[],
  value: readonly string[] | null | undefined,
  pressed: string,
): string[] | null {
  const next = data.map((item) => item.value).filter((key) => (value?.includes(key) ?? false) !== (key === pressed))
  return next.length ? next : null
}

const icon = { height: 45, width: 45 } as const
