/** Whether the app is dark: as the phone is, or at night when the user wants that. */
import { DarkTheme, DefaultTheme, type Theme } from '@react-navigation/native'
import { createContext, type ReactNode, useContext, useEffect, useLayoutEffect, useMemo, useState } from 'react'
import { nightBeginEnd } from '~/client/constants'
import { mergeNightBeginEnd, useChildz, useLocalConfig } from '~/component/model'
import type { ListedChild } from '~/model/childType'
import type { LocalConfig } from '~/model/userModel/UserModel'
import { platform } from '~/platform'
import { uiConfig } from '~/ui/uiConfig'
import { now } from '~/util/clock'
import { isBetweenTimes } from '~/util/date'

const withBackground = (theme: Theme, background: string): Theme => ({
  ...theme,
  colors: { ...theme.colors, background },
})
const light = withBackground(DefaultTheme, uiConfig.std.color.warmNeutral)
const dark = withBackground(DarkTheme, uiConfig.dark.color.warmNeutral)

const ThemeContext = createContext<{ theme: Theme }>({ theme: light })
/** The navigation container's theme. */
export const useAppTheme = (): { theme: Theme } => useContext(ThemeContext)

export function ThemeProvider({ children }: { children?: ReactNode }) {
  const { childz } = useChildz()
  const { localConfig } = useLocalConfig()
  const darkActive = isDark({ ...useLastLook(localConfig?.dark), childz, localConfig })
  // before the first paint in the wrong colours
  useLayoutEffect(() => {
    uiConfig.darkActive = darkActive
  }, [darkActive])
  const value = useMemo(() => ({ theme: darkActive ? dark : light }), [darkActive])
  return <ThemeContext value={value}>{children}</ThemeContext>
}

interface Facts {
  scheme: 'light' | 'dark'
  childz: readonly ListedChild[] | null
  localConfig: LocalConfig | null
  nowDt: Date
}
export function isDark({ scheme, childz, localConfig, nowDt }: Facts): boolean {
  if (typeof localConfig?.darkOverride === 'boolean') return localConfig.darkOverride
  if (scheme === 'dark') return true
  const { begin, end } = mergeNightBeginEnd({ childz, localConfig }) ?? nightBeginEnd
  return !!localConfig?.dark && isBetweenTimes(nowDt, begin ?? {}, end ?? {})
}

/**
 * The phone's own choice and the time, as they were when the app last came back, or Dark Mode was switched: the screen must not turn over
 * while it is being used.
 */
function useLastLook(isDarkWanted: boolean | undefined) {
  const [seen, setSeen] = useState(look)
  const [wasWanted, setWasWanted] = useState(isDarkWanted)
  if (wasWanted !== isDarkWanted) {
    setWasWanted(isDarkWanted)
    setSeen(look)
  }
  useEffect(
    () =>
      platform.host.onAppState((state) => {
        if (state === 'active') setSeen(look)
      }),
    [],
  )
  return seen
}
const look = () => ({ nowDt: now(), scheme: platform.host.colorScheme() })
