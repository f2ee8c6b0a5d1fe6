import { useWatchDeviceInfo, useWatchState } from '~/component/watch'
import { Rows } from '~/kit/sheet'
import { Screen } from '~/ui/Screen'
import { useUi } from '~/ui/uiConfig'
import { Gap, Row } from '../kit'

export function DevelopWatchScreen() {
  const { barnRed, kuviBlueLight, sunnyYellow } = useUi().color
  const state = useWatchState()
  const device = useWatchDeviceInfo()
  const status = (word: string, holds: boolean | undefined) =>
    holds ? { value: word, valueColor: kuviBlueLight } : { value: `Not ${word}`, valueColor: barnRed }
  const activation =
    state?.activationState === 'inactive'
      ? { value: 'Inactive', valueColor: sunnyYellow }
      : status('Activated', state?.activationState === 'activated')
  return (
    <Screen>
      <Rows>
        <Row label="Activation" {...activation} />
        <Row label="Pairing" {...status('Paired', state?.paired)} />
        <Row label="Watch App" {...status('Installed', state?.watchAppInstalled)} />
        <Row label="Connection" {...status('Reachable', state?.reachable)} />
      </Rows>
      <Gap />
      <Rows>
        <Row label="Device ID" value={state?.watchDeviceId} />
        <Row label="Device Model" value={device?.model} />
        <Row label="Device Name" value={device?.name} />
        <Row label="Device OS" value={device?.osVersion} />
      </Rows>
    </Screen>
  )
}
