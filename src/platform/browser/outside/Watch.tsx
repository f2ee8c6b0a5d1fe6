import { type FormEvent, useState, useSyncExternalStore } from 'react'
import { isObject } from '~/util/value'
import type { Outside } from '../../shared/outside'
import { Section, Switch } from './parts'

/** The watch: what the app sent it, and a way to answer or to refuse. */
export function Watch({ outside }: { outside: Outside }) {
  const { watch } = useSyncExternalStore(outside.state.subscribe, outside.state.get)
  const wear = (on: boolean) =>
    outside.setWatch({ paired: on, watchAppInstalled: on, reachable: on, complicationEnabled: on })
  return (
    <Section title="Watch">
      <Switch label="Paired" on={watch.paired} onChange={wear} />
      {watch.paired && (
        <>
          <Switch
            label="Refuses what the app sends"
            on={watch.refuses}
            onChange={(refuses) => outside.setWatch({ refuses })}
          />
          <details>
            <summary>{watch.applicationContext ? 'Sent by the app' : 'The app has sent nothing'}</summary>
            <pre>{JSON.stringify(watch.applicationContext, null, 1)}</pre>
          </details>
          <Sender outside={outside} />
        </>
      )}
    </Section>
  )
}

function Sender({ outside }: { outside: Outside }) {
  const [text, setText] = useState('{}')
  const [wrong, setWrong] = useState(false)
  const send = (event: FormEvent<HTMLFormElement>) => {
    event.preventDefault()
    const content = parse(text)
    setWrong(!content)
    if (!content) return
    const asContext = (event.nativeEvent as SubmitEvent).submitter?.getAttribute('value') === 'context'
    if (asContext) outside.sendWatchContext(content)
    else outside.sendWatchMessage(content)
  }
  return (
    <form onSubmit={send}>
      <textarea
        aria-label="What the watch sends, as JSON"
        rows={3}
        spellCheck={false}
        value={text}
        onChange={(event) => setText(event.target.value)}
      />
      {wrong && <p role="alert">This is no JSON object.</p>}
      <div className="buttons">
        <button type="submit" value="message">
          Send message
        </button>
        <button type="submit" value="context">
          Send context
        </button>
      </div>
    </form>
  )
}

function parse(text: string): Record<string, unknown> | undefined {
  try {
    const value: unknown = JSON.parse(text)
    return isObject(value) ? (value as Record<string, unknown>) : undefined
  } catch {
    return undefined
  }
}
