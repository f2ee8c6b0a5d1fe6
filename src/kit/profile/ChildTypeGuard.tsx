import type { ComponentType, FunctionComponent, ReactNode } from 'react'
import type { ChildTypeKey } from '~/commons/types'
import { Button } from '~/component'
import { Loaded, useChildz } from '~/component/model'
import { type Navigation, useNavigation } from '~/navigation'
import { assignStatic, View } from '~/platform/ui'
import { Screen, StatusBar } from '~/ui/Screen'
import { Body, Heading } from '~/ui/text'
import { SelectChildScreenInline } from './SelectChildScreen'

type Allowed = ChildTypeKey | readonly ChildTypeKey[]

/** Shows a tab only to whoever has a profile of such a kind; others choose one of theirs, or make one. */
export function ChildTypeGuard({ allowed, children }: { allowed: Allowed; children: ReactNode }) {
  const navigation = useNavigation()
  const profiles = useChildz()
  const types = [allowed].flat()
  if (profiles.childz?.some(({ childTypeKey }) => types.includes(childTypeKey))) return children
  return (
    <Screen
      contentContainerStyle={{ paddingBottom: 0 }}
      safeAreaInset={{ top: 'clear', bottom: 'clear' }}
      statusBar={<StatusBar />}
    >
      <Loaded of={[profiles]}>
        {({ childz }) => (
          <Fallback
            hasProfiles={childz.length > 0}
            isForPregnancy={types.includes('PREGNANCY')}
            navigation={navigation}
          />
        )}
      </Loaded>
    </Screen>
  )
}

/** The same as a wrapper. @public */
export function withChildTypeGuard<P extends object>(
  Component: ComponentType<P>,
  allowed: Allowed,
): FunctionComponent<P> {
  const WithChildTypeGuard = (props: P) => (
    <ChildTypeGuard allowed={allowed}>
      <Component {...props} />
    </ChildTypeGuard>
  )
  return assignStatic(WithChildTypeGuard, Component)
}

interface FallbackProps {
  hasProfiles: boolean
  isForPregnancy: boolean
  navigation: Pick<Navigation, 'navigate'>
}

function Fallback({ hasProfiles, isForPregnancy, navigation }: FallbackProps) {
  const title = !hasProfiles ? 'No child found' : isForPregnancy ? 'Pregnancy tracking turned off.' : 'Switch profile'
  return (
    <View>
      <View style={head}>
        <Heading accessibilityRole="header" center>
          {title}
        </Heading>
        <Body center lineHeight={23}>
          {hasProfiles ? 'Which profile would you like to open to continue tracking?' : 'Add a child in Settings'}
        </Body>
        {!hasProfiles && (
          // the page itself finds the family when none is named
          <Button
            label="Add a child"
            onPress={() => navigation.navigate('/account/family', {})}
            style={{ marginTop: 12 }}
          />
        )}
      </View>
      {hasProfiles && <SelectChildScreenInline navigation={navigation} />}
    </View>
  )
}

const head = { alignItems: 'center', gap: 12, paddingBottom: 32, paddingHorizontal: 32, paddingTop: 64 } as const
