import { useState } from 'react'
import type { ShownAvatar } from '../../shared/outside'
import { agoText, RecordLine, Section, useNow, usePanel } from './parts'
import { fieldsOf, lastRecords, listOf, parse } from './records'

/** The home screen's widgets: each profile with its avatar and its latest records, from what the app shares with them. */
export function Widgets() {
  const { appGroup, avatars } = usePanel().state
  const now = useNow()
  const profiles = listOf(parse(appGroup[`childz_${appGroup.userKey}`]))
  const lastTrackz = fieldsOf(fieldsOf(parse(appGroup[`childzLastTrackz_${appGroup.userKey}`])).childzLastTrackz)
  return (
    <Section title="Widgets" empty={profiles.length === 0 && 'Shown once someone is signed in.'}>
      {profiles.map(({ key, name }) => (
        <article key={String(key)} className="card" aria-label={String(name)}>
          <div className="line">
            <Avatar {...avatars[String(key)]} />
            <h3 className="words">{String(name)}</h3>
          </div>
          {lastRecords(lastTrackz[String(key)]).map((record) => (
            <RecordLine key={record.key} trackTypeKey={record.trackTypeKey} text={agoText(record, now)} />
          ))}
        </article>
      ))}
    </Section>
  )
}

/** A photo that can't be read leaves the drawn picture. */
function Avatar({ type, tintKey, filePath, offset }: ShownAvatar) {
  const { look } = usePanel()
  const [unreadable, setUnreadable] = useState<string>()
  return (
    <div className="avatar" data-tint={tintKey}>
      <look.Avatar type={type} tintKey={tintKey} />
      {filePath && filePath !== unreadable && (
        <span style={offset ?? undefined}>
          <img src={filePath} alt="" onError={() => setUnreadable(filePath)} />
        </span>
      )}
    </div>
  )
}
