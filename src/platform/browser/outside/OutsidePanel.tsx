/*
 * Draws the panel beside the app that stands in for the phone's own surfaces. `renderOutside`
 * gives it a React root of its own, and the parts reach the shared objects through `PanelContext`.
 * Presses go back as calls on `outside` or `notifications`, and what is shown comes from their
 * state, so the components keep none themselves. While `settingsOpen` is set, the settings page
 * takes the place of everything else.
 */
import { useLayoutEffect, useSyncExternalStore } from 'react'
import { createRoot } from 'react-dom/client'
import type { Permissions } from '../../shared/outside'
import { backHandler } from '../../ui/backHandler'
import { addStyles } from '../../ui/css'
import { element } from '../page'
import { Activities } from './Activities'
import css from './outside.css?inline'
import { type Panel, PanelContext, Section, Switch, usePanel } from './parts'
import { Watch } from './Watch'
import { Widgets } from './Widgets'

/**
 * To be called once: each call would add another `aside` with its own root. The panel is appended
 * to the root element, so it is a sibling of the body and not part of the app's tree.
 */
export function renderOutside(panel: Panel): void {
  const aside = element('aside', { id: 'outside', ariaLabel: 'Around the app' })
  addStyles()
  document.head.append(element('style', {}, css))
  document.documentElement.append(aside)
  createRoot(aside).render(
    <PanelContext value={panel}>
      <panel.look.Theme>
        <OutsidePanel />
      </panel.look.Theme>
    </PanelContext>,
  )
}

/** What a phone shows outside the app: its tray, lock screen, home screen, watch and settings, all with the app's real state. */
function OutsidePanel() {
  const { outside, state } = usePanel()
  if (state.settingsOpen) return <SystemSettings />
  return (
    <div className="outside">
      <p>
        A browser can’t reach a phone’s {outside.isIos ? 'lock screen, widgets or watch' : 'home screen or settings'},
        so here is what the app would show there.
      </p>
      {outside.isIos && (
        <>
          <Activities />
          <Watch />
          <Widgets />
        </>
      )}
      <Tray />
      <Shortcuts />
      <PermissionSwitches title="Kuvi may use" />
    </div>
  )
}

function SystemSettings() {
  // A layout effect runs before the browser paints, so the handler is in place by the time the
  // page can be seen. What `add` returns serves as the cleanup, which ties the handler to the time
  // the settings are open.
  const { outside } = usePanel()
  // or the back key would close the screens beneath, unseen
  useLayoutEffect(
    () =>
      backHandler.add(() => {
        outside.closeSettings()
        return true
      }),
    [outside],
  )
  return (
    <div className="outside settings">
      <PermissionSwitches title="Settings › Kuvi" />
      <div className="buttons">
        <button type="button" onClick={() => outside.closeSettings()}>
          Back to the app
        </button>
      </div>
    </div>
  )
}

function Shortcuts() {
  // `type` is the React key, so two shortcuts must not share one.
  const { outside, state } = usePanel()
  return (
    <Section title="Shortcuts on the app’s icon" empty={state.shortcuts.length === 0 && 'The app offers none.'}>
      <div className="card">
        {state.shortcuts.map((item) => (
          <button key={item.type} type="button" className="line" onClick={() => outside.pressShortcut(item)}>
            <span className="words">
              <b>{item.title}</b> {item.subtitle && <small>{item.subtitle}</small>}
            </span>
          </button>
        ))}
      </div>
    </Section>
  )
}

function Tray() {
  const { notifications } = usePanel()
  // React compares what `get` returns by identity: it must hand out the same object until
  // something changes, or the tray would render without end. Both functions are passed on bare, so
  // they must work without `this`.
  const { displayed, pending } = useSyncExternalStore(notifications.tray.subscribe, notifications.tray.get)
  // `toSorted` and `toReversed` make copies; sorting in place would reorder the array that the
  // store holds.
  const next = pending.toSorted((a, b) => a.trigger.timestamp - b.trigger.timestamp)
  // The last entry of `displayed` comes first. An ongoing notification can be pressed but has no
  // button to dismiss it.
  return (
    <Section title="Notifications" empty={displayed.length === 0 && 'No notifications.'}>
      <div className="card">
        {displayed.toReversed().map(({ id, title, body, android }) => (
          <div key={id} className="line">
            <button type="button" className="words" onClick={() => notifications.press(id)}>
              <b>{title}</b> {body && <small>{body}</small>}
            </button>
            {!android?.ongoing && (
              <button
                type="button"
                className="action"
                aria-label={`Dismiss ${title}`}
                onClick={() => notifications.dismiss(id)}
              >
                Dismiss
              </button>
            )}
          </div>
        ))}
      </div>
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

/**
 * Written in the browser's own language. It has a weekday but no date, so times exactly a week
 * apart read the same.
 */
const whenText = (timestamp: number) =>
  new Date(timestamp).toLocaleString(undefined, { weekday: 'short', hour: 'numeric', minute: '2-digit' })

/** Without that for notifications, which is the browser's own. */
const PERMISSIONS: readonly [keyof Permissions, string][] = [
  ['alarms', 'Exact alarms'],
  ['photos', 'Photos'],
  ['camera', 'Camera'],
  ['liveActivities', 'Live activities'],
]

function PermissionSwitches({ title }: { title: string }) {
  const { outside, state } = usePanel()
  // Each system lacks one switch: iOS gets photos, camera and live activities, the other exact
  // alarms, photos and camera. Any state but `granted` shows as off, and switching off stores
  // `refused`.
  const shown = PERMISSIONS.filter(([name]) => name !== (outside.isIos ? 'alarms' : 'liveActivities'))
  return (
    <Section title={title}>
      <div className="card">
        {shown.map(([name, label]) => (
          <Switch
            key={name}
            label={label}
            on={state.permissions[name] === 'granted'}
            onChange={(on) => outside.permit(name, on ? 'granted' : 'refused')}
          />
        ))}
      </div>
    </Section>
  )
}
