import { createContext, type ReactNode, use, useEffect, useState, useSyncExternalStore } from 'react'
import { isDatedByDay } from '~/commons/keyz'
import { datetimeDate, relToday } from '~/util/format'
import type { OutsideLook } from '../../outsideLook'
import type { LocalNotifications } from '../../shared/localNotifications'
import type { Outside } from '../../shared/outside'
import type { ShownRecord } from './records'

export interface Panel {
  outside: Outside
  notifications: LocalNotifications
  look: OutsideLook
}
export const PanelContext = createContext<Panel | null>(null)

/** What the panel was given, and the state around the app as it is now. */
export function usePanel() {
  const panel = use(PanelContext)
  if (!panel) throw new Error('not within the panel')
  return { ...panel, state: useSyncExternalStore(panel.outside.state.subscribe, panel.outside.state.get) }
}

/** `empty` is what stands there while there is nothing to show. */
export function Section({ title, empty, children }: { title: string; empty?: string | false; children: ReactNode }) {
  return (
    <section aria-label={title}>
      <h2>{title}</h2>
      {empty && <p>{empty}</p>}
      {children}
    </section>
  )
}

export function Switch({ label, on, onChange }: { label: string; on: boolean; onChange(on: boolean): void }) {
  return (
    <label className="line">
      <span className="words">{label}</span>
      <input
        type="checkbox"
        role="switch"
        data-uiswitch=""
        aria-checked={on}
        checked={on}
        onChange={(event) => onChange(event.target.checked)}
      />
    </label>
  )
}

/** A record by its picture and its name; `children` stand at the end of its line. */
export function RecordLine(props: { trackTypeKey: string; text: string; children?: ReactNode }) {
  const { look } = usePanel()
  return (
    <div className="line">
      <look.Icon trackTypeKey={props.trackTypeKey} />
      <span className="words">
        <b>{look.label(props.trackTypeKey) ?? 'Entry'}</b> <small>{props.text}</small>
      </span>
      {props.children}
    </div>
  )
}

/** What happened on a day has no time of day: at noon, a weight of today isn't twelve hours old. */
export const agoText = ({ beginDt, trackTypeKey }: ShownRecord, now: number): string =>
  (isDatedByDay(trackTypeKey) ? datetimeDate : relToday)(new Date(beginDt), new Date(now))

/** The time, and a new drawing often enough for texts that count minutes. */
export function useNow(): number {
  const [, redraw] = useState(0)
  useEffect(() => {
    const timer = setInterval(() => redraw(Date.now()), 10_000)
    return () => clearInterval(timer)
  }, [])
  return Date.now()
}
