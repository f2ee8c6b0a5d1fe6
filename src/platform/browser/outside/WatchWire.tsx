import { useState } from 'react'
import { isObject } from '~/util/value'
import { Switch, usePanel } from './parts'
import { type Fields, parse } from './records'

/** For whoever works on the exchange: both directions as they travel, and a way to send anything at all. */
export function WatchWire() {
  const { outside, state } = usePanel()
  const { applicationContext, receivedApplicationContext, refuses } = state.watch
  const [typed, setTyped] = useState<string>()
  const text = typed ?? JSON.stringify(receivedApplicationContext ?? {}, null, 1)
  const content = parse(text)
  const sendButton = (label: string, send: (fields: Fields) => void) => (
    <button
      type="button"
      disabled={!isObject(content)}
      onClick={() => {
        if (isObject(content)) send(content)
        setTyped(undefined)
      }}
    >
      {label}
    </button>
  )
  return (
    <details>
      <summary>Show what is sent</summary>
      <label>
        From the app
        <textarea readOnly rows={6} value={JSON.stringify(applicationContext, null, 1)} />
      </label>
      <label>
        From the watch
        <textarea rows={6} spellCheck={false} value={text} onChange={(event) => setTyped(event.target.value)} />
      </label>
      {!isObject(content) && <p role="alert">This is no JSON object.</p>}
      <div className="card">
        <div className="buttons">
          {sendButton('Send context', (fields) => outside.sendWatchContext(fields))}
          {sendButton('Send message', (fields) => outside.sendWatchMessage(fields))}
        </div>
        <Switch label="Refuse what the app sends" on={refuses} onChange={(on) => outside.setWatch({ refuses: on })} />
      </div>
    </details>
  )
}
