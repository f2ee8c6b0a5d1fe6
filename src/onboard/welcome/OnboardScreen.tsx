import type { ScreenProps } from '~/router/navigation'
import { Button, Logo, Screen } from '../kit'

export function OnboardScreen({ navigation }: ScreenProps<'/auth/onboard'>) {
  return (
    <Screen scroll={false}>
      <Logo />
      <Button label="Get Started" onPress={() => navigation.navigate('/auth/registerLogIn')} testID="next" />
    </Screen>
  )
}
OnboardScreen.navigationOptions = { headerShown: false }
