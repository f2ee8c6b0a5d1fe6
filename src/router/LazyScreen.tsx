import { memo, useEffect, useState, useSyncExternalStore } from 'react'
import { named } from '~/client/log'
import { Button, type NavigationOptions } from '~/component'
import { unsavedForms } from '~/component/form/unsavedForms'
import { platform } from '~/platform'
import { View } from '~/platform/ui'
import { Body } from '~/ui/text'
import { TouchableView } from '~/ui/touchable'
import { useUi } from '~/ui/uiConfig'
import { type NavigatorProps, registry } from './registry'
import type { Screens } from './screens'

const log = named('router')

interface Props extends NavigatorProps {
  name: keyof Screens
  /** A sheet lies over another screen and draws its own ground. */
  isSheet?: boolean
}

/** What a navigator shows for a route: the feature's screen, as soon as its code is there. */
export const LazyScreen = memo(({ name, isSheet = false, ...props }: Props) => {
  const { goBack, setOptions } = props.navigation
  const entry = useSyncExternalStore(registry.subscribe, () => registry.get(name))
  const [wasReady] = useState(entry.status === 'ready')
  const hasCome = !wasReady && entry.status === 'ready'
  useEffect(() => void registry.load(name), [name])
  // the navigator has asked for the screen's options before there were any: this makes it ask again
  // biome-ignore lint/correctness/useExhaustiveDependencies: asking gives a new `setOptions`, and so would never end
  useEffect(() => {
    if (hasCome) setOptions({})
  }, [hasCome])

  if (entry.status === 'ready') return <entry.Screen {...props} />
  if (entry.status === 'loading') return null
  return <LoadFailure close={goBack} isSheet={isSheet} retry={() => void retry(name)} />
})

/**
 * After an update, the server no longer has the files of this version. A browser that keeps none itself finds the screen only by
 * loading the new version.
 */
async function retry(name: keyof Screens): Promise<void> {
  await registry.load(name)
  if (registry.get(name).status === 'failed' && !unsavedForms.size) await platform.host.reload()
}

/** What the feature's screen tells the navigator, on top of `given`. */
export function screenOptions(name: keyof Screens, props: NavigatorProps, given: NavigationOptions): NavigationOptions {
  const entry = registry.get(name)
  // without a title, the header would show the route's name
  if (entry.status !== 'ready') return { title: '', ...given }
  const { navigationOptions: own } = entry.Screen
  try {
    return { ...given, ...(typeof own === 'function' ? own({ ...props, navigationOptions: given }) : own) }
  } catch (error) {
    // the navigator asks outside the screen: a failure here would take all screens along
    log.error(`${name} has no options`, error)
    return { ...given, title: '' }
  }
}

function LoadFailure({ close, isSheet, retry }: { close(): void; isSheet: boolean; retry(): void }) {
  const { color, style } = useUi()
  const ground = { backgroundColor: color.warmNeutral }
  return (
    <View style={[{ flex: 1 }, isSheet ? { justifyContent: 'flex-end' } : [ground, { justifyContent: 'center' }]]}>
      {isSheet && <TouchableView accessibilityLabel="Close" onPress={() => close()} style={style.absoluteFill} />}
      <View style={[{ alignItems: 'center', gap: 16, padding: 32 }, isSheet && [sheet, ground]]}>
        <Body center lineHeight={23} role="alert">
          This page could not be loaded. Please check your connection
          {unsavedForms.size > 0 && ', or save what you have entered and open the page again'}.
        </Body>
        <Button label="Try again" onPress={retry} style={{ minWidth: 160 }} />
      </View>
    </View>
  )
}

const sheet = { borderTopLeftRadius: 16, borderTopRightRadius: 16, paddingBottom: 48 }
