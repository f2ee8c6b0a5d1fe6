import { Button } from '~/component'
import type { ScreenProps } from '~/navigation'
import { Text } from '~/platform/ui'
import { useUi } from '~/ui/uiConfig'
import { ColumnHeader, ColumnScreen } from '../kit'
import { logInLabel } from './fields'

/** The choice between a new account, one for an invited caregiver, and logging in. */
export function RegisterLogInScreen({ navigation }: ScreenProps<'/auth/registerLogIn'>) {
  const { color } = useUi()
  return (
    <ColumnScreen>
      <ColumnHeader>
        <Text>Let’s get started!</Text>
        {'\n'}
        <Text>Are you new to Kuvi or joining a family?</Text>
      </ColumnHeader>
      <Button
        label="I'm new to Kuvi"
        onPress={() => navigation.navigate('/auth/register')}
        style={{ marginTop: 16 }}
        tagClick="register_registerLogin"
        testID="register"
      />
      <Button
        label="I'm joining a family"
        onPress={() => navigation.navigate('/auth/register/join')}
        secondary
        style={{ backgroundColor: color.whiteSurface, borderWidth: 1, marginTop: 16 }}
        tagClick="registerJoin_registerLogin"
        testID="registerJoin"
      />
      <Button
        label={logInLabel}
        onPress={() => navigation.navigate('/auth/logIn')}
        secondary
        style={{ marginTop: 16 }}
        tagClick="login_registerLogin"
        testID="logIn"
      />
    </ColumnScreen>
  )
}
