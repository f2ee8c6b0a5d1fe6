/** Stand in for the features' screens, and for the questions to a new user. */
import { useState } from 'react'
import { wrapNavigationOptions } from '~/component'
import { useNavigation } from '~/navigation'
import { Text, TextInput, View } from '~/platform/ui'
import { linkingConfig } from '../linkingConfig'
import { routes } from '../routes'
import type { Screens } from '../screens'

/** Counts how many of it are alive. */
function Home({ route }: { route: { params?: object } }) {
  const [text, setText] = useState('')
  const { navigate } = useNavigation()
  return (
    <View style={{ gap: 16, padding: 24 }} testID="home">
      <Text>Home {JSON.stringify(route.params ?? {})}</Text>
      <TextInput accessibilityLabel="note" onChangeText={setText} value={text} />
      <Text onPress={() => navigate('/account/user')}>Email</Text>
    </View>
  )
}
const User = Object.assign(() => <Text>user page</Text>, {
  navigationOptions: wrapNavigationOptions(() => ({ title: 'Email & password' })),
})

/** Says its name. A press on it leads back, as one beside a sheet does. */
function StandIn({ route, title }: { route: { params?: { fails?: boolean } }; title: string }) {
  const { goBack } = useNavigation()
  if (route.params?.fails) throw new Error('as the test wants it')
  return (
    <Text onPress={() => goBack()} role="heading" style={{ flex: 1 }}>
      {title}
    </Text>
  )
}
const standIn = (title: string) => () => (props: Pick<Parameters<typeof StandIn>[0], 'route'>) => (
  <StandIn {...props} title={title} />
)
const tabs = ['/account', '/noProfiles/account', '/noProfiles/activity', '/pregnancy/account', '/pregnancy/appointment']
const others = [...tabs, ...Object.keys(linkingConfig.screens.Auth.screens), ...routes.map(([name]) => name)]

export const screens: Screens = {
  ...Object.fromEntries(others.map((name) => [name, standIn(name)])),
  '/activity/sleep': standIn('Sleep'),
  '/history': standIn('History'),
  '/trend': standIn('Trends'),
  '/activity': () => Home,
  '/pregnancy/activity': () => Home,
  '/account/user': async () => User,
  Onboarding: () => () => <Text>onboarding</Text>,
}
