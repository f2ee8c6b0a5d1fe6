import type { ReactNode } from 'react'
import { useUi } from '~/ui/uiConfig'
import { Activity, Button, Header, Screen } from '../kit'
import type { SubmitState } from './useSubmit'

interface Answer {
  label: string
  onPress: () => unknown
  tagClick: string
  testID: string
  /** The step aside rather than an answer. */
  secondary?: boolean
}
interface Props extends Partial<SubmitState> {
  title: string
  info?: ReactNode
  /** The first one stands out. */
  answers: readonly Answer[]
}

/** A screen that asks one thing. */
export function Question({ answers, formError, info, isBusy, isWaiting, title }: Props) {
  const { color } = useUi()
  // the usual blue of such buttons is hard to read at night
  const plain = { color: color.kuviBlueWhite }
  const outlined = { backgroundColor: color.whiteSurface, borderWidth: 1 }
  return (
    <Screen formError={formError}>
      <Header info={info} style={{ marginBottom: 24 }} title={title} />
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
    </Screen>
  )
}

export const WaitingForNetwork = () => <Activity label="Waiting for the connection…" />
