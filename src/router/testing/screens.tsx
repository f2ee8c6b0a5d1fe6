/** Stand in for the features' screens, and for the questions to a new user. */
import { useState } from 'react'
import { wrapNavigationOptions } from '~/component'
import { useNavigation } from '~/navigation'
import { Text, TextInput, View } from '~/platform/ui'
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

export const screens: Screens = {
  '/activity': () => Home,
  '/pregnancy/activity': () => Home,
  '/account/user': async () => User,
  Onboarding: () => () => <Text>onboarding</Text>,
}
