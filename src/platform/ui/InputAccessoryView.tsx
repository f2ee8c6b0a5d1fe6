import { type ReactNode, useEffect, useRef, useSyncExternalStore } from 'react'
import { createPortal } from 'react-dom'
import type { StyleProp, ViewStyle } from 'react-native'
import { View } from 'react-native'
import { watchBarFocus } from './barFocus'
import { keepFocus } from './keepFocus'
import { keyboard } from './keyboard'
import { setBarHeight } from './viewport'

export interface InputAccessoryViewProps {
  /** Shown while the focused field names this id. */
  nativeID: string
  backgroundColor?: string
  style?: StyleProp<ViewStyle>
  children?: ReactNode
}

interface Bar {
  nativeID: string
  /** Where it was mounted: of several bars with the same id, the one of the field's own screen is meant. */
  anchor: HTMLElement
}

const bars = new Set<Bar>()
let ground: HTMLElement | null = null
let active: Bar | null = null
const listeners = new Set<() => void>()

function subscribe(listener: () => void): () => void {
  listeners.add(listener)
  return () => listeners.delete(listener)
}

function choose(): void {
  const field = keyboard.focusedField()
  const next = field ? nearest(field.node, field.inputAccessoryViewID) : null
  if (next === active) return
  active = next
  for (const listener of [...listeners]) listener()
}

function nearest(node: HTMLElement, nativeID: string | null): Bar | null {
  const named = [...bars].filter((bar) => bar.nativeID === nativeID)
  for (let around: HTMLElement | null = node; around && named.length; around = around.parentElement) {
    const found = named.findLast((bar) => around?.contains(bar.anchor))
    if (found) return found
  }
  return null
}

keyboard.on('focus', choose)
// not on "blur": between two fields with the same bar it would flicker
keyboard.on('didHide', choose)

/** A bar of buttons above the keyboard, bound to text fields by their `inputAccessoryViewID`. Pressing it leaves the field in edit. */
export function InputAccessoryView({ nativeID, backgroundColor, style, children }: InputAccessoryViewProps) {
  const anchor = useRef<HTMLSpanElement>(null)
  const bar = useRef<Bar>(null)
  const shown = useSyncExternalStore(
    subscribe,
    () => active !== null && active === bar.current,
    () => false,
  )

  useEffect(() => {
    if (!anchor.current) return
    const mine = { nativeID, anchor: anchor.current }
    bar.current = mine
    bars.add(mine)
    choose()
    return () => {
      bars.delete(mine)
      bar.current = null
      choose()
    }
  }, [nativeID])

  return (
    <>
      <span ref={anchor} hidden />
      {shown &&
        ground &&
        createPortal(<View style={[{ width: '100%', backgroundColor }, style]}>{children}</View>, ground)}
    </>
  )
}

/** The place above the keyboard where bars are drawn. */
export function BarHost() {
  const node = useRef<HTMLDivElement>(null)
  useEffect(() => {
    const here = node.current
    if (!here) return
    ground = here
    const observer = new ResizeObserver(() => setBarHeight(here.offsetHeight))
    observer.observe(here)
    // React's own handler comes too late for a press on something that stops the event
    here.addEventListener('mousedown', keepFocus, true)
    const stopWatching = watchBarFocus(here)
    return () => {
      stopWatching()
      observer.disconnect()
      here.removeEventListener('mousedown', keepFocus, true)
      ground = null
    }
  }, [])
  return <div ref={node} className="ui-bar" />
}
