import { useState } from 'react'
import { firebase } from '~/client/firebase'
import { named } from '~/client/log'
import { useModelValue, useRootModel } from '~/component/model'
import { Model } from '~/model/util/observable'
import { alert } from '~/platform/ui'
import { useUi } from '~/ui/uiConfig'
import { ButtonRow, Row, Section, TextEditor } from '../kit'
import { fmtServerOffset } from './logText'

const log = named('account/DevelopScreen')

export function ConnectionSection() {
  const { barnRed, kuviBlueWhite } = useUi().color
  const rootModel = useRootModel()
  const connected = useInfo<boolean>('connected')
  const serverTimeOffset = useInfo<number>('serverTimeOffset')
  const resync = (clear: boolean) =>
    rootModel
      ?.user()
      .resync(clear)
      .then(
        () =>
          connected
            ? alert('Resync complete')
            : alert('Not connected', 'The resync starts once you have a connection.'),
        (error) => log.error('resync', error),
      )
  return (
    <Section label="Connection">
      <TextEditor hideTopSep label="Server" value={firebase.options.databaseURL} />
      <Row
        label="Status"
        value={connected ? 'Connected' : 'Disconnected'}
        valueColor={connected ? kuviBlueWhite : barnRed}
      />
      <Row label="Project ID" value={firebase.options.projectId} />
      <Row label="Server time offset" value={fmtServerOffset(serverTimeOffset)} />
      <ButtonRow label="Resync…" onPress={() => resync(false)} />
      <ButtonRow label="Resync (full)…" onPress={() => resync(true)} />
    </Section>
  )
}

/** Follows what the database's client knows of its connection. */
function useInfo<T>(name: string): T | null {
  const [model] = useState(() => new Model<T>(firebase.database.ref(`.info/${name}`)))
  return useModelValue('value', model).value
}
