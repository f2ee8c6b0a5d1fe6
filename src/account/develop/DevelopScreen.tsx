import { Fragment } from 'react'
import { tagError } from '~/client/crash'
import { CheckboxEditor } from '~/component'
import { InstreamzPendingDot } from '~/component/display/InstreamzPendingDot'
import { useChildz, useLocalConfig } from '~/component/model'
import { Rows } from '~/kit/sheet'
import type { ScreenProps } from '~/navigation'
import { platform } from '~/platform'
import { alert } from '~/platform/ui'
import { Screen } from '~/ui/Screen'
import { ButtonRow, Gap, Row, Section } from '../kit'
import { ConnectionSection } from './ConnectionSection'
import { DeviceSection } from './DeviceSection'
import { reasonOf, uploadDiagnosticData } from './uploadDiagnosticData'

/** Facts and switches for those who build and support the app. */
export function DevelopScreen({ navigation }: ScreenProps<'/account/develop'>) {
  const { localConfig, onChange_localConfig, rootModel } = useLocalConfig()
  const { childz } = useChildz()
  const darkOverride = localConfig?.darkOverride
  const overrides = typeof darkOverride === 'boolean'
  return (
    <Screen>
      <Section label="Debug">
        <CheckboxEditor
          label="Night mode override"
          onChange={(on) => onChange_localConfig({ darkOverride: on || null })}
          value={overrides}
        />
        <CheckboxEditor
          disabled={!overrides}
          label="Night mode"
          onChange={(on) => onChange_localConfig({ darkOverride: on })}
          value={darkOverride === true}
        />
        <Row label="Analytics" onPress={() => navigation.navigate('/account/develop/metric')} />
        <Row label="Logs" onPress={() => navigation.navigate('/account/develop/log')} />
        <Row label="Rate app prompt" onPress={() => navigation.navigate('/account/develop/rateApp')} />
        <Row label="Impersonate" onPress={() => navigation.navigate('/account/develop/impersonate')} />
      </Section>
      <ConnectionSection />
      <DeviceSection />
      <Section label="Data">
        <Row label="User" />
        <Row indent={16} label="userKey" value={rootModel?.user().userKey} />
        {childz?.map(({ familyKey, key, name }) => (
          <Fragment key={`${familyKey}/${key}`}>
            <Row label="Child" value={name} />
            <Row indent={16} label="childKey" value={key} />
            <Row displayBoth indent={16} label="familyKey" value={familyKey}>
              <InstreamzPendingDot familyKey={familyKey} style={{ marginRight: 6 }} />
            </Row>
          </Fragment>
        ))}
      </Section>
      <Section label="Crash" style={{ marginBottom: 0 }}>
        <ButtonRow label="Trigger native crash" onPress={() => platform.sinks.crash.crash()} />
        <ButtonRow label="Trigger JavaScript crash" onPress={crash} />
        <ButtonRow
          label="Trigger non-crash error"
          onPress={() => tagError(new Error('develop.triggerNonCrashError'))}
        />
      </Section>
      <Gap />
      <Rows>
        <ButtonRow label="Open System Settings…" onPress={() => platform.host.openSettings()} />
      </Rows>
      <Gap height={40} />
      <Rows>
        <ButtonRow label="Send diagnostic data to Kuvi Support…" labelNumberOfLines={2} onPress={sendDiagnostics} />
      </Rows>
    </Screen>
  )
}

function crash(): never {
  throw new Error('develop.triggerJavaScriptCrash')
}

const sendDiagnostics = () =>
  uploadDiagnosticData().then(
    () => alert('Send complete', 'Diagnostic data sent successfully'),
    (error) => alert('Send failed', `Diagnostic data could not be sent (${reasonOf(error)})`),
  )
