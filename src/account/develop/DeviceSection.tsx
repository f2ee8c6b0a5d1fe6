import { useEffect, useState } from 'react'
import { CheckboxEditor } from '~/component'
import { isSupported as supportsWatch } from '~/component/watch'
import { buildVariant, deviceModel, deviceName, versionCode, versionName, wakeLock } from '~/native/device'
import { useNavigation } from '~/navigation'
import { platform } from '~/platform'
import { useUi } from '~/ui/uiConfig'
import { now, timeZone } from '~/util/clock'
import { Row, Section } from '../kit'
import { fmtZoneOffset } from './logText'

export function DeviceSection() {
  const navigation = useNavigation()
  const { grayMedium } = useUi().color
  const [isAwake, setAwake] = useState(false)
  useEffect(() => {
    setAwake(wakeLock.getWakeLock())
    return wakeLock.on('wakeLock', setAwake)
  }, [])
  return (
    <Section label="Device">
      <Row label="App build" value={buildVariant} />
      <Row label="App version" value={`${versionName} (${versionCode})`} />
      <Row label="Device model" value={deviceModel} />
      <Row label="Device nickname" value={deviceName} />
      <Row label="JavaScript engine" value={platform.kuvi.runtime} />
      <Row label="Timezone" value={timeZone()} />
      <Row label="Timezone offset (mins)" value={fmtZoneOffset(now())} />
      <CheckboxEditor label="Wake lock" onChange={(on) => wakeLock.setWakeLock(on)} value={isAwake} />
      {supportsWatch ? (
        <Row label="Watch" onPress={() => navigation.navigate('/account/develop/watch')} />
      ) : (
        <Row label="Watch" value="Not supported" valueColor={grayMedium} />
      )}
    </Section>
  )
}
