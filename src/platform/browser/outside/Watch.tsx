import { useState } from 'react'
import { agoText, RecordLine, Section, Switch, useNow, usePanel } from './parts'
import { type Fields, fieldsOf, lastRecords, listOf } from './records'
import { WatchWire } from './WatchWire'
import { WatchApp } from './watchApp'

/** The watch: what the app has sent it, and its ways to answer. */
export function Watch() {
  const { outside, state } = usePanel()
  const [app] = useState(() => new WatchApp(outside))
  const { paired, applicationContext } = state.watch
  return (
    <Section title="Watch">
      <div className="card">
        <Switch label="Paired" on={paired} onChange={(on) => app.wear(on)} />
      </div>
      {paired && <Face app={app} context={applicationContext} />}
      {paired && <WatchWire />}
    </Section>
  )
}

function Face({ app, context }: { app: WatchApp; context: Fields | null }) {
  const { look } = usePanel()
  const now = useNow()
  const profiles = listOf(context?.childz)
  const profile = profiles.find(({ key }) => key === context?.childKey)
  if (!context || !profile) return <p>{context ? 'Log in on the phone to use the watch.' : 'Waiting for the phone…'}</p>

  const last = fieldsOf(fieldsOf(context.childzLastTrackz)[String(profile.key)])
  const sleepKey = profile.type === 'PARENT' ? 'PARENT_SLEEP' : 'SLEEP'
  const sleep = fieldsOf(last[sleepKey])
  const isAsleep = Boolean(sleep.key && !sleep.endDt)
  const toggleSleep = () =>
    isAsleep
      ? app.update(profile, String(sleep.key), { ...sleep, endDt: Date.now() })
      : app.add(profile, { trackTypeKey: sleepKey })
  return (
    <div className="card">
      <div className="buttons">
        {profiles.map(({ key, name }) => (
          <button key={String(key)} type="button" aria-pressed={key === profile.key} onClick={() => app.pick(key)}>
            {String(name)}
          </button>
        ))}
      </div>
      {lastRecords(last).map((record) => (
        <RecordLine key={record.key} trackTypeKey={record.trackTypeKey} text={agoText(record, now)}>
          <button
            type="button"
            className="action"
            aria-label={`Delete ${look.label(record.trackTypeKey)}`}
            onClick={() => app.delete(profile, record.key)}
          >
            Delete
          </button>
        </RecordLine>
      ))}
      <div className="buttons">
        {profile.type === 'CHILD' && (
          <button type="button" onClick={() => app.add(profile, { trackTypeKey: 'DIAPER', diaperTypePee: true })}>
            Add wet diaper
          </button>
        )}
        <button type="button" onClick={toggleSleep}>
          {isAsleep ? 'Stop sleep' : 'Start sleep'}
        </button>
      </div>
    </div>
  )
}
