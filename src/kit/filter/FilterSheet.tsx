import type { ReactNode } from 'react'
import type { TrackGroupKey } from '~/commons/types'
import { type FormScreenProps, MultiImage, RadioEditor } from '~/component'
import { TrackGroup } from '~/track/TrackGroup'
import { Sep } from '~/ui/Sep'
import { useUi } from '~/ui/uiConfig'
import { ScreenSheet, type ScreenSheetProps } from '../sheet'

interface Props {
  form: Pick<FormScreenProps<object>, 'onCancel' | 'onSave'> & Pick<ScreenSheetProps, 'navigation'>
  errors: ScreenSheetProps['formError']
  children: ReactNode
}

/** The choices that narrow a list. They count once "Apply" is pressed. */
export function FilterSheet({ children, errors, form: { navigation, onCancel, onSave } }: Props) {
  const text = { color: useUi().color.kuviBlueWhite }
  return (
    <ScreenSheet
      formError={errors}
      headerBackOnPress={onCancel}
      headerRightOnPress={onSave}
      headerRightTitle="Apply"
      headerTitleStyle={text}
      navigation={navigation}
      onDismiss={onCancel}
      title="Filters"
    >
      <Sep />
      {children}
    </ScreenSheet>
  )
}

interface GroupChoiceProps {
  trackGroupKey: TrackGroupKey
  value: boolean
  onChange(on: boolean): void
  tagClick: string
}

/** The row of one group. */
export function GroupChoice({ trackGroupKey, ...choice }: GroupChoiceProps) {
  const group = TrackGroup.byKey[trackGroupKey]
  return (
    <RadioEditor
      hideAddIcon
      icon={<MultiImage imageProps={group.getImageProps(useUi())} style={icon} />}
      label={group.label}
      testID={`filter_${trackGroupKey}`}
      {...choice}
    />
  )
}

const icon = { height: 45, marginRight: 12, width: 45 } as const
