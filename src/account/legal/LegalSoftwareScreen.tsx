/*
 * Loads the licence credits and shows a section for each: the names it covers, the licence text,
 * and a link per piece of software. The text doubles as the list key, so it has to differ between
 * credits.
 */
import { Loaded, useOnce } from '~/component/model'
import { openURL } from '~/native/openURL'
import { View } from '~/platform/ui'
import { Screen } from '~/ui/Screen'
import { useUi } from '~/ui/uiConfig'
import { BodyText, Row, Section } from '../kit'
import { loadCreditz, normWhitespace } from './credits'
import type { OpenSourceCredit } from './OpenSourceCredit'

/** What others have made that is part of the app, and on which terms. */
export function LegalSoftwareScreen() {
  const credits = useOnce('creditz', true, loadCreditz)
  return (
    <Screen>
      <BodyText size={12} style={{ marginBottom: 0 }}>
        Open source software is used according to the following terms:
      </BodyText>
      <Loaded of={[credits]}>
        {({ creditz }) => creditz.map((credit) => <Credit key={credit.license} {...credit} />)}
      </Loaded>
    </Screen>
  )
}

/**
 * One licence can cover several pieces of software. Their names become the title, one to a line,
 * and `numberOfLines={0}` keeps the list from being cut off.
 */
function Credit({ license, softwarez }: OpenSourceCredit) {
  const { color } = useUi()
  return (
    <Section label={softwarez.map(({ name }) => name).join('\n')} numberOfLines={0}>
      <View style={{ backgroundColor: color.whiteSurface }}>
        <BodyText selectable size={12}>
          {normWhitespace(license)}
        </BodyText>
      </View>
      {softwarez.map(({ name, url }) => (
        <Row key={name} label={`Website (${name})`} labelNumberOfLines={2} onPress={() => openURL(url)} />
      ))}
    </Section>
  )
}
