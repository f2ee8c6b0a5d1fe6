import { createContext, createElement, type ReactNode, use, useSyncExternalStore } from 'react'
import { platform } from '~/platform'
import type { TextStyle, ViewStyle } from '~/platform/ui'
import { char } from '~/util/char'
import type { NumberLocale } from '~/util/format/locale'
import { darkPalette, lightPalette, type Palette } from './palette'

/** The first value on iOS, the second on Android. */
export const plat = <A, B>(ios: A, android: B): A | B => (platform.host.os === 'ios' ? ios : android)
/** The second value on small screens. */
export const scr = <A, B>(normal: A, small: B): A | B => (platform.host.isSmallScreen ? small : normal)
export const isSmallScreen = platform.host.isSmallScreen
export const uiChar = char

// only Android phones know the named cuts; "System" behind them keeps other browsers from falling back to a serif
export const fontFamily = {
  monospace: plat('Courier', 'monospace'),
  sansSerif: 'System',
  sansSerifLt: plat('System', 'sans-serif-light, System'),
  sansSerifMd: plat('System', 'sans-serif-medium, System'),
  serif: 'SelfModern-Text',
  serifLt: 'SelfModern-Text',
}

const medium = { fontFamily: fontFamily.sansSerifMd, fontWeight: plat('500', '400') } as const
export const uiStyle = {
  absoluteFill: { position: 'absolute', top: 0, left: 0, right: 0, bottom: 0 } satisfies ViewStyle,
  headerBackTitle: medium satisfies TextStyle,
  headerTitle: plat(
    { fontFamily: fontFamily.sansSerif, fontSize: 17, fontWeight: '500' } as const,
    { fontFamily: fontFamily.sansSerifMd, fontSize: 20, fontWeight: 'normal' } as const,
  ) satisfies TextStyle,
  heading: { fontFamily: fontFamily.serif, fontSize: 24 } satisfies TextStyle,
  sansSerifMd: medium satisfies TextStyle,
  sansSerifSemiBold: { fontFamily: fontFamily.sansSerif, fontWeight: plat('600', '700') } satisfies TextStyle,
  actionText: medium satisfies TextStyle,
} as const

/** One variant of the theme. Its members are its own, since callers spread it together with formatting options. */
class Theme {
  readonly char = char
  readonly fontFamily = fontFamily
  readonly locale: NumberLocale = platform.host.locale
  readonly plat = plat
  readonly scr = scr
  readonly style = uiStyle
  readonly color: Palette
  readonly config: { readonly dark: boolean }
  declare std: Theme
  declare dark: Theme

  constructor(dark: boolean, color: Palette) {
    this.color = color
    this.config = { dark }
  }

  /** Properties that hold a theme get logged, and the two variants refer to each other. */
  toJSON() {
    return this.config.dark ? '[ui dark]' : '[ui std]'
  }
}
/** What screens draw with; spread copies of a theme count as well. */
export type Ui = Omit<Theme, 'toJSON'>

const std = new Theme(false, lightPalette)
const dark = new Theme(true, darkPalette)
for (const theme of [std, dark]) Object.assign(theme, { std, dark })

type Props = { readonly ui?: Ui }
/** A component, its properties, or nothing. */
export type UiSource = object | null | undefined
const givenUi = (source: UiSource): Ui | undefined => {
  if (!source) return undefined
  return (source as Props).ui ?? (source as { props?: Props }).props?.ui
}

let darkActive = platform.host.colorScheme() === 'dark'
const handlerz = new Set<() => void>()

/** The theme to draw with: the one handed down as `ui`, else the variant active for the whole app. */
export const uiConfig = Object.assign((source?: UiSource): Ui => givenUi(source) ?? (darkActive ? dark : std), {
  std: std as Ui,
  dark: dark as Ui,
  darkActive,
  /** Called after `darkActive` has changed; gives the remover. */
  onChange(handler: () => void): () => void {
    handlerz.add(handler)
    return () => handlerz.delete(handler)
  },
})
Object.defineProperty(uiConfig, 'darkActive', {
  enumerable: true,
  get: () => darkActive,
  set(next: boolean) {
    if (next === darkActive) return
    darkActive = next
    for (const handler of [...handlerz]) handler()
  },
})

const ActiveUi = createContext<Ui | null>(null)

/** Stands at the root: redraws whatever uses `useUi` when the variant changes, and keeps every screen's state. */
export function UiProvider({ children }: { children: ReactNode }) {
  const ui = useSyncExternalStore(uiConfig.onChange, uiConfig)
  return createElement(ActiveUi, { value: ui }, children)
}

/** Forces a variant on everything below, whatever the app's: a splash that is always dark, a shared picture that is always light. */
export function Themed({ ui, children }: { ui: Ui; children: ReactNode }) {
  return createElement(ActiveUi, { value: ui }, children)
}

/** The theme of a component: that of the nearest `Themed`, else the app's. Draws it again when night falls. */
export const useUi = (): Ui => use(ActiveUi) ?? uiConfig()
