import { useSyncExternalStore } from 'react'
import { createRoot } from 'react-dom/client'
import type { LocalNotifications } from '../../shared/localNotifications'
import type { Outside, Permission, Permissions } from '../../shared/outside'
import { Activities } from './Activities'
import css from './outside.css?inline'
import { Section, Switch } from './parts'
import { Watch } from './Watch'
import { Widgets } from './Widgets'

interface Props {
  outside: Outside
  notifications: LocalNotifications
}

/** Beside the body, not in it: whatever the app lays over its whole page then leaves the panel free. */
export function renderOutside(outside: Outside, notifications: LocalNotifications): void {
  const aside = document.createElement('aside')
  aside.id = 'outside'
  aside.setAttribute('aria-label', 'What the phone shows outside the app')
  const style = document.createElement('style')
  style.textContent = css
  document.head.append(style)
  document.documentElement.append(aside)
  createRoot(aside).render(<OutsidePanel outside={outside} notifications={notifications} />)
}

/** What a phone shows outside the app: its tray, lock screen, home screen, watch and settings, all with the app's real state. */
function OutsidePanel({ outside, notifications }: Props) {
  const { shortcuts, settingsOpen, permissions } = useSyncExternalStore(outside.state.subscribe, outside.state.get)
  const switches = <PermissionSwitches permissions={permissions} outside={outside} open={settingsOpen} />
  return (
    <div className={settingsOpen ? 'outside settings' : 'outside'}>
      {settingsOpen && switches}
      <Tray notifications={notifications} />
      {outside.isIos && <Activities outside={outside} />}
      {outside.isIos && <Widgets outside={outside} />}
      <Section title="Shortcuts on the app’s icon" empty={shortcuts.length === 0 && 'The app offers none.'}>
        {shortcuts.map((item) => (
          <button key={item.type} type="button" className="row" onClick={() => outside.pressShortcut(item)}>
            <b>{item.title}</b>
            {item.subtitle && <small>{item.subtitle}</small>}
          </button>
        ))}
      </Section>
      {outside.isIos && <Watch outside={outside} />}
      {!settingsOpen && switches}
    </div>
  )
}

function Tray({ notifications }: { notifications: LocalNotifications }) {
  const { displayed, pending } = useSyncExternalStore(notifications.tray.subscribe, notifications.tray.get)
  const next = pending.toSorted((a, b) => a.trigger.timestamp - b.trigger.timestamp)
  return (
    <Section title="Notifications" empty={displayed.length === 0 && 'No notifications.'}>
      {displayed.toReversed().map(({ id, title, body, android }) => (
        <div key={id} className="row split">
          <button type="button" className="words" onClick={() => notifications.press(id)}>
            <b>{title}</b>
            {body && <small>{body}</small>}
          </button>
          {!android?.ongoing && (
            <button
              type="button"
              className="close"
              aria-label={`Dismiss ${title}`}
              onClick={() => notifications.dismiss(id)}
            >
              ×
            </button>
          )}
        </div>
      ))}
      {next.length > 0 && (
        <details>
          <summary>{next.length} planned</summary>
          {next.map(({ notification, trigger }) => (
            <p key={notification.id}>
              {whenText(trigger.timestamp)} · {notification.body || notification.title}
            </p>
          ))}
        </details>
      )}
    </Section>
  )
}

const whenText = (timestamp: number) =>
  new Date(timestamp).toLocaleString(undefined, { weekday: 'short', hour: 'numeric', minute: '2-digit' })

/** Without that for notifications, which is the browser's own. */
const PERMISSIONS: readonly [keyof Permissions, string][] = [
  ['alarms', 'Exact alarms'],
  ['photos', 'Photos'],
  ['camera', 'Camera'],
  ['liveActivities', 'Live activities'],
]

function PermissionSwitches({
  permissions,
  outside,
  open,
}: {
  permissions: Permissions
  outside: Outside
  open: boolean
}) {
  const shown = PERMISSIONS.filter(([name]) => name !== (outside.isIos ? 'alarms' : 'liveActivities'))
  return (
    <Section title={open ? 'Settings › Kuvi' : 'Kuvi may use'}>
      {shown.map(([name, label]) => (
        <Switch
          key={name}
          label={label}
          on={permissions[name] === 'granted'}
          onChange={(on) => outside.permit(name, toPermission(on))}
        />
      ))}
      {open && (
        <button type="button" className="done" onClick={() => outside.closeSettings()}>
          Back to the app
        </button>
      )}
    </Section>
  )
}

const toPermission = (on: boolean): Permission => (on ? 'granted' : 'refused')
