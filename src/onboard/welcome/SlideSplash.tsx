/*
 * Centres the logo in the space that its page gives it.
 */
import { Logo } from '~/component/Logo'
import { View } from '~/platform/ui'

export const SlideSplash = () => (
  <View style={{ alignItems: 'center', flex: 1, justifyContent: 'center', paddingHorizontal: 32 }}>
    <Logo />
  </View>
)
