import { useSyncExternalStore } from 'react'
import { relToday } from '~/util/format'
import { isObject } from '~/util/value'
import type { Outside, ShownAvatar } from '../../shared/outside'
import { Section } from './parts'

interface Profile {
  key: string
  name: string
  last: readonly { type: string; at: number }[]
}

/** The home screen's widgets: each profile with its avatar and its latest records, from what the app shares with them. */
export function Widgets({ outside }: { outside: Outside }) {
  const { appGroup, avatars } = useSyncExternalStore(outside.state.subscribe, outside.state.get)
  const profiles = readProfiles(appGroup)
  return (
    <Section title="Widgets" empty={profiles.length === 0 && 'Shown once someone is signed in.'}>
      {profiles.map(({ key, name, last }) => (
        <div key={key} className="row widget">
          <Avatar avatar={avatars[key]} name={name} />
          <div>
            <b>{name}</b>
            {last.map(({ type, at }) => (
              <small key={type}>
                {words(type)} · {relToday(new Date(at), new Date())}
              </small>
            ))}
          </div>
        </div>
      ))}
    </Section>
  )
}

const Avatar = ({ avatar, name }: { avatar: ShownAvatar | undefined; name: string }) =>
  avatar?.filePath ? (
    <img className="avatar" src={avatar.filePath} alt="" />
  ) : (
    <span className={`avatar ${avatar?.tintKey ?? ''}`}>{name.slice(0, 1)}</span>
  )

function readProfiles(appGroup: Readonly<Record<string, string>>): Profile[] {
  const { userKey } = appGroup
  const list = parse(appGroup[`childz_${userKey}`])
  const { childzLastTrackz } = asRecord(parse(appGroup[`childzLastTrackz_${userKey}`]))
  return (Array.isArray(list) ? list : []).map(asRecord).map(({ key, name }) => ({
    key: String(key),
    name: String(name ?? ''),
    last: lastRecords(asRecord(asRecord(childzLastTrackz)[String(key)])),
  }))
}

/** The newest three. A record stands under its type and under its group; the type says more. */
function lastRecords(last: Record<string, unknown>): Profile['last'] {
  const byTrack = new Map<unknown, { type: string; at: number }>()
  for (const type of Object.keys(last).sort((a, b) => a.length - b.length)) {
    const { key, beginDt } = asRecord(last[type])
    if (typeof beginDt === 'number') byTrack.set(key ?? type, { type, at: beginDt })
  }
  return [...byTrack.values()].sort((a, b) => b.at - a.at).slice(0, 3)
}

const asRecord = (value: unknown): Record<string, unknown> =>
  isObject(value) ? (value as Record<string, unknown>) : {}

/** "FEED.BOTTLE" gives "Feed bottle". */
const words = (type: string) => {
  const text = type.replace(/[._]/g, ' ').toLowerCase()
  return text.charAt(0).toUpperCase() + text.slice(1)
}

const parse = (text: string | undefined): unknown => {
  try {
    return JSON.parse(text ?? 'null')
  } catch {
    return null
  }
}
