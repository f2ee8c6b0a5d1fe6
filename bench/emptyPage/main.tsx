/** The bound of a warm start: one word from the database, drawn in one tab, with the libraries that the app is made of and nothing else. */
import { createBottomTabNavigator } from '@react-navigation/bottom-tabs'
import { NavigationContainer } from '@react-navigation/native'
import { createStackNavigator } from '@react-navigation/stack'
import { AppRegistry, Text } from 'react-native'
import { BrowserSqlite } from '~/platform/browser/sqlite'
import { storageNotices } from '~/platform/browser/storageNotices'

const Tabs = createBottomTabNavigator()
const Stack = createStackNavigator()
let word = ''

const Word = () => <Text testID="item">{word}</Text>
const Home = () => (
  <Stack.Navigator>
    <Stack.Screen component={Word} name="word" />
  </Stack.Navigator>
)
const App = () => (
  <NavigationContainer>
    <Tabs.Navigator>
      <Tabs.Screen component={Home} name="home" />
    </Tabs.Navigator>
  </NavigationContainer>
)

const sqlite = new BrowserSqlite('bench', { enter: async () => undefined }, storageNotices())
const { rows } = await (await sqlite.open('bench')).run({ sql: "select 'ready' as word", params: [] })
word = String(rows[0]?.word)
AppRegistry.registerComponent('main', () => App)
AppRegistry.runApplication('main', { rootTag: document.getElementById('root') })
