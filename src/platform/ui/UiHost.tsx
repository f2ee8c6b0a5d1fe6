/*
 * Draws the overlay store's entries in store order, after the bar host. One effect runs the
 * page-wide watchers for as long as the host is mounted; another covers the siblings while some
 * entry is not leaving. A leaving entry stays drawn but inert until the store drops it.
 */
import { useEffect, useRef, useState, useSyncExternalStore } from 'react'
import { watchBackKey } from './backHandler'
import { addStyles } from './css'
import { watchDoubleTaps } from './doubleTap'
import { BarHost } from './InputAccessoryView'
import { watchInteractions } from './interactions'
import { keepFocusOut } from './keepFocusOut'
import { overlayStore } from './overlay'
import { watchViewport } from './viewport'

const OPEN_DIALOG = ':scope > :not([data-leaving]) [aria-modal]'

/**
 * Draws dialogs, sheets, pickers and the bar above the keyboard. Mounted once, as the last sibling of the app inside its frame;
 * while a dialog is open, its siblings take neither presses nor focus.
 */
export function UiHost() {
  const overlays = useSyncExternalStore(overlayStore.subscribe, overlayStore.get, overlayStore.get)
  const layer = useRef<HTMLDivElement>(null)
  // One leaving and one open entry still give true; with only leaving ones the app is freed before
  // they are gone.
  const blocked = overlays.some(({ leaving }) => !leaving)
  // As a state initializer this runs during the first render, before any effect, and not on later
  // renders.
  useState(addStyles)

  useEffect(() => {
    const removers = [watchDoubleTaps(), watchBackKey(), watchViewport(), watchInteractions()]
    return () => {
      for (const remove of removers) remove()
    }
  }, [])

  useEffect(() => {
    if (!blocked) return
    const siblings = [...(layer.current?.parentElement?.children ?? [])].filter((each) => each !== layer.current)
    // Looked up at each call, since a second dialog opened over the first leaves `blocked`
    // unchanged and doesn't run this effect again.
    const uncover = keepFocusOut(siblings, () =>
      [...(layer.current?.querySelectorAll<HTMLElement>(OPEN_DIALOG) ?? [])].at(-1)?.focus({ preventScroll: true }),
    )
    for (const each of siblings) each.setAttribute('aria-hidden', 'true')
    return () => {
      uncover()
      for (const each of siblings) each.removeAttribute('aria-hidden')
    }
  }, [blocked])

  return (
    <div ref={layer} className="ui-layer">
      <BarHost />
      {overlays.map(({ key, leaving, content }) => (
        <div key={key} data-leaving={leaving || undefined} inert={leaving}>
          {content}
        </div>
      ))}
    </div>
  )
}
