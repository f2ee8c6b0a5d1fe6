import { useState } from 'react'
import { itemz } from '~/client/diagnosticLog'
import { SafeAreaFlatList, Text } from '~/platform/ui'
import { now } from '~/util/clock'
import { fmtAt, toLogText } from './logText'

/** The log as it was when the screen opened, newest first; black on white in both themes. */
export function DevelopLogScreen() {
  const [{ data, nowDt }] = useState(() => ({ data: itemz.toReversed(), nowDt: now() }))
  return (
    <SafeAreaFlatList
      contentContainerStyle={{ padding: 16 }}
      data={data}
      focusable
      initialNumToRender={50}
      renderItem={({ item }) => (
        <Text selectable style={line}>
          <Text style={{ fontWeight: 'bold' }}>{fmtAt(item.dt, nowDt)}</Text> {toLogText(item.body)}
        </Text>
      )}
      style={{ backgroundColor: 'white' }}
      testID="log"
    />
  )
}

const line = { color: 'black', fontSize: 12, marginBottom: 6 } as const
