import { Logo } from '~/component/Logo'
import { View } from '~/platform/ui'
import type { SlideProps } from './Slide'

export const SlideSplash = ({ ui }: SlideProps) => (
  <View style={{ alignItems: 'center', flex: 1, justifyContent: 'center', paddingHorizontal: 32 }}>
    <Logo ui={ui} />
  </View>
)
