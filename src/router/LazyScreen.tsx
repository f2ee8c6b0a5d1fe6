import { memo, useEffect, useSyncExternalStore } from 'react'
import type { NavigationOptions } from '~/component'
import type { RouteName } from '~/navigation/params'
import { View } from '~/platform/ui'
import { Body, Heading } from '~/ui/text'
import { TouchableView } from '~/ui/touchable'
import { useUi } from '~/ui/uiConfig'
import { type NavigatorProps, registry } from './registry'

interface Props extends NavigatorProps {
  name: RouteName | 'Onboarding'
  /** For as long as there is no screen to say it. */
  title: string
  /** A sheet lies over another screen and draws its own ground. */
  kind?: 'tab' | 'page' | 'sheet'
}

/** What a navigator shows for a route: the feature's screen, as soon as its code is there. */
export const LazyScreen = memo(({ name, title, kind = 'page', ...props }: Props) => {
  const { canGoBack, goBack, setOptions } = props.navigation
  const entry = useSyncExternalStore(registry.subscribe, () => registry.get(name))
  const isReady = entry.status === 'ready'
  useEffect(() => void registry.load(name), [name])
  // the navigator has asked for the screen's options before there were any: this makes it ask again
  // biome-ignore lint/correctness/useExhaustiveDependencies: asking gives a new `setOptions`, and so would never end
  useEffect(() => {
    if (isReady) setOptions({})
  }, [isReady])

  if (entry.status === 'ready') return <entry.Screen {...props} />
  if (entry.status === 'loading') return null
  const close = kind !== 'tab' && canGoBack() ? goBack : undefined
  return entry.status === 'failed' ? (
    <Notice
      button="Try again"
      close={close}
      isSheet={kind === 'sheet'}
      onPress={() => void registry.load(name)}
      title={title}
    >
      This page could not be loaded. Please check your connection.
    </Notice>
  ) : (
    <Notice button={close && 'Back'} close={close} isSheet={kind === 'sheet'} onPress={close} title={title}>
      This page isn’t part of the app yet.
    </Notice>
  )
})

/** What the feature's screen tells the navigator, on top of `given`. */
export function screenOptions(name: RouteName, props: NavigatorProps, given: NavigationOptions): NavigationOptions {
  const entry = registry.get(name)
  if (entry.status !== 'ready') return given
  const { navigationOptions: own } = entry.Screen
  return { ...given, ...(typeof own === 'function' ? own({ ...props, navigationOptions: given }) : own) }
}

interface NoticeProps {
  title: string
  children: string
  button: string | undefined
  onPress: (() => void) | undefined
  isSheet: boolean
  close: (() => void) | undefined
}

function Notice({ button, children, close, isSheet, onPress, title }: NoticeProps) {
  const { color, style } = useUi()
  return (
    <View
      style={[
        { flex: 1 },
        isSheet ? { justifyContent: 'flex-end' } : { backgroundColor: color.warmNeutral, justifyContent: 'center' },
      ]}
    >
      {isSheet && <TouchableView accessibilityLabel="Close" onPress={close} style={style.absoluteFill} />}
      <View
        style={[
          { alignItems: 'center', gap: 12, padding: 32 },
          isSheet && [sheet, { backgroundColor: color.warmNeutral }],
        ]}
      >
        <Heading accessibilityRole="header" center color="charcoal">
          {title}
        </Heading>
        <Body center color="charcoal" lineHeight={23}>
          {children}
        </Body>
        {button && (
          <TouchableView
            accessibilityRole="button"
            onPress={onPress}
            style={{ justifyContent: 'center', minHeight: 44, paddingHorizontal: 24 }}
          >
            <Body center size={17} weight="medium">
              {button}
            </Body>
          </TouchableView>
        )}
      </View>
    </View>
  )
}

const sheet = { borderTopLeftRadius: 16, borderTopRightRadius: 16, paddingBottom: 48 }
