/** The back end may stop an app that is too old to go on. */
import { createContext, type ReactNode, use, useEffect, useMemo, useState } from 'react'
import { firebase } from '~/client/firebase'
import { named } from '~/client/log'
import { versionCode } from '~/native/device'
import { type Firebase, platform } from '~/platform'
import { isObject } from '~/util/value'

export interface VersionBlock {
  readonly title: string
  readonly body: string
}
interface Value {
  /** None while this version may run. */
  readonly versionBlock: VersionBlock | undefined
  /** Nobody knows yet. */
  readonly loading: boolean
}

const log = named('onboard/versionBlock')
const unknown: Value = { versionBlock: undefined, loading: true }
const Context = createContext(unknown)

export const useVersionBlock = (): Value => use(Context)

export function VersionBlockProvider({
  children,
  services = firebase,
}: {
  children?: ReactNode
  services?: Pick<Firebase, 'database'>
}) {
  const [model] = useState(() => new VersionBlockModel(services))
  const [{ versionBlock, loading }, setValue] = useState(unknown)
  useEffect(() => {
    const onVersionBlock = (block: VersionBlock | undefined) => {
      log.debug('onVersionBlock', block)
      setValue({ versionBlock: block, loading: false })
    }
    return model.onValue(onVersionBlock)
  }, [model])
  return <Context value={useMemo(() => ({ versionBlock, loading }), [versionBlock, loading])}>{children}</Context>
}

/** Follows the record that names the oldest version which may still run on this kind of phone. */
export class VersionBlockModel {
  constructor(private readonly services: Pick<Firebase, 'database'>) {}

  /** Returns the function that removes the handler. */
  onValue(handler: (block: VersionBlock | undefined) => void): () => void {
    const record = this.services.database.ref(`versionBlock/${platform.host.os}`)
    const onRecord = record.on(
      'value',
      (snapshot) => handler(toVersionBlock(snapshot.val())),
      (error) => log.warn('versionBlock can’t be read', error),
    )
    return () => record.off('value', onRecord)
  }
}

export function toVersionBlock(record: unknown, running = Number(versionCode)): VersionBlock | undefined {
  if (!isObject(record) || typeof record.minVersionCode !== 'number' || running >= record.minVersionCode)
    return undefined
  const { title, body } = record
  return {
    title: typeof title === 'string' && title ? title : standard.title,
    body: typeof body === 'string' && body ? body : standard.body,
  }
}

export const standard: VersionBlock = {
  title: 'Upgrade Required',
  body: 'This version of the Kuvi Baby app is out of date. Please upgrade to continue.',
}
