/*
 * Lists the ways to get help, with the app's version and links to further settings. The version
 * row doubles as a hidden switch: enough quick presses call `unlockDevelop`, which flips
 * `developEnabled` and so shows or hides the last group.
 */
import { contactEmail, faqUrl } from '~/client/constants'
import { named } from '~/client/log'
import { Rows } from '~/kit/sheet'
import { buildVariant, versionCode, versionName } from '~/native/device'
import { openURL } from '~/native/openURL'
import type { ScreenProps } from '~/navigation'
import { platform } from '~/platform'
import { Screen } from '~/ui/Screen'
import { Gap, Row, withHiddenTouchable } from '../kit'
import { useDevelopUnlock } from './useDevelopUnlock'

const log = named('account/HelpScreen')
/**
 * Made once, outside the component: a new component type on each render would remount the row and
 * lose its press count.
 */
const HiddenRow = withHiddenTouchable(Row)
/**
 * Name 2.1 with code 345 gives "v2.1 (345)" in a release build and "v2.1 (345) debug" in a variant
 * called debug.
 */
const version = `v${versionName} (${versionCode})${buildVariant === 'release' ? '' : ` ${buildVariant}`}`

export function HelpScreen({ navigation }: ScreenProps<'/account/help'>) {
  const { developEnabled, unlockDevelop } = useDevelopUnlock()
  return (
    <Screen>
      <Rows>
        <Row label="Contact Us" onPress={writeMail} tagClick="contactUs_settings" value={contactEmail} />
        <Row label="Baby tracker FAQs" onPress={() => openURL(faqUrl)} tagClick="faq_settings" />
        <HiddenRow label="Version" onPress={unlockDevelop} value={version} />
        <Row label="Legal" onPress={() => navigation.navigate('/account/legal')} />
      </Rows>
      <Gap />
      <Rows>
        <Row label="Advanced Settings" onPress={() => navigation.navigate('/account/help/advanced')} />
      </Rows>
      {developEnabled && (
        <>
          <Gap />
          <Rows>
            <Row label="Develop" onPress={() => navigation.navigate('/account/develop')} />
          </Rows>
        </>
      )}
    </Screen>
  )
}

/**
 * A device without a mail app only leaves a warning in the log; the address can still be read in
 * the row.
 */
function writeMail() {
  const url = `mailto:${contactEmail}`
  platform.host.openURL(url).catch((error) => log.warn(`No handler for '${url}'`, error))
}
