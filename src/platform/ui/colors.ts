/** Colours of everything that the toolkit draws by itself: dialogs, sheets, pickers, the section headers of lists. */
export interface UiColors {
  dark: boolean
  /** Cards, sheets and alerts. */
  surface: string
  text: string
  /** Secondary texts and placeholders. */
  textSoft: string
  /** Buttons and chosen values. */
  tint: string
  destructive: string
  line: string
  /** Section headers and wells of pickers. */
  well: string
  /** Around the app on a wide screen. */
  ground: string
  /** Texts on that ground. */
  ink: string
}

const light: UiColors = {
  dark: false,
  surface: '#ffffff',
  text: '#403f3b',
  textSoft: '#7d7a72',
  tint: '#31537c',
  destructive: '#d43f3d',
  line: '#403f3b24',
  well: '#f4f1ec',
  ground: '#f0ebdd',
  ink: '#31537c',
}
const dark: UiColors = {
  dark: true,
  surface: '#2c313d',
  text: '#ffffff',
  textSoft: '#b4bac8',
  tint: '#a9c8ef',
  destructive: '#ff8a87',
  line: '#ffffff26',
  well: '#3a4150',
  ground: '#181b26',
  ink: '#ffffff',
}

/** The theme calls this whenever it changes; names left out get the toolkit's own light or dark colour. */
export function setUiColors(colors: Partial<UiColors> = {}): void {
  if (typeof document === 'undefined') return
  const { dark: isDark, ...all } = { ...(colors.dark ? dark : light), ...colors }
  const { style } = document.documentElement
  // native parts (date fields, selects, scroll bars) follow this one
  style.colorScheme = isDark ? 'dark' : 'light'
  for (const [name, value] of Object.entries(all)) style.setProperty(`--ui-${name}`, value)
}

/** For what is drawn before the theme has set its own. */
export function ensureUiColors(): void {
  if (!document.documentElement.style.getPropertyValue('--ui-surface'))
    setUiColors({ dark: matchMedia('(prefers-color-scheme: dark)').matches })
}
