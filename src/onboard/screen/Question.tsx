import type { ReactNode } from 'react'
import { Activity, Button, MultiImage } from '~/component'
import { layers } from '~/static'
import { getImageProps } from '~/track/getImageProps'
import { useUi } from '~/ui/uiConfig'
import { ColumnHeader, ColumnScreen } from '../kit'
import type { SubmitState } from './useSubmit'

interface Answer {
  label: string
  onPress: () => unknown
  tagClick: string
  testID: string
  /** The step aside rather than an answer. */
  secondary?: boolean
}
/** What a question is about, for the eye. */
const icons = {
  alarm: { ...layers('reminder/reminder_simple'), colorKey: 'sunnyYellow' },
  baby: { ...layers('icon_child'), colorKey: 'softBlue' },
  caregiver: { ...layers('icon_parent'), colorKey: 'softGreen' },
  health: { ...layers('section/sectionicon_parentmedical'), colorKey: 'dustyRose' },
} as const

interface Props extends Partial<SubmitState> {
  icon: keyof typeof icons
  title: string
  info?: ReactNode
  /** The first one stands out. */
  answers: readonly Answer[]
}

/** A screen that asks one thing. */
export function Question({ answers, formError, icon, info, isBusy, isWaiting, title }: Props) {
  const ui = useUi()
  const { color } = ui
  // the usual blue of such buttons is hard to read at night
  const plain = { color: color.kuviBlueWhite }
  const outlined = { backgroundColor: color.whiteSurface, borderWidth: 1 }
  return (
    <ColumnScreen formError={formError}>
      <MultiImage
        imageProps={getImageProps(icons[icon], ui)}
        style={{ height: 88, marginBottom: 16, marginLeft: -6, width: 88 }}
      />
      <ColumnHeader info={info} style={{ marginBottom: 24 }} title={title} />
      {answers.map(({ secondary, ...answer }, index) => (
        <Button
          key={answer.label}
          {...answer}
          disabled={isBusy}
          secondary={secondary || index > 0}
          style={[{ marginTop: 16 }, index > 0 && plain, !secondary && index > 0 && outlined]}
        />
      ))}
      {isWaiting && <WaitingForNetwork />}
    </ColumnScreen>
  )
}

export const WaitingForNetwork = () => <Activity label="Waiting for the connection…" />
