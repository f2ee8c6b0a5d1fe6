import { useIsFocused } from '@react-navigation/native'
import type { ReactNode } from 'react'
import type { TrackGroupKey } from '~/commons/types'
import { Toast } from '~/component'
import { useChildAvatarz, useChildz, useUserSelf } from '~/component/model'
import { Header } from '~/kit/profile'
import { ActivityShortcutItems } from '~/kit/sheet'
import { useNavigation } from '~/navigation'
import type { ProfileParams } from '~/navigation/params'
import { Screen, StatusBar } from '~/ui/Screen'

interface Props {
  profile: ProfileParams
  nowDt: Date
  /** What a long press on the app's icon offers to add while the tab is in front. */
  shortcutGroupKeyz: readonly TrackGroupKey[]
  /** Beside today's date. */
  headerButton?: ReactNode
  /** Floats above the content. */
  overlay?: ReactNode
  children: ReactNode
}

/** The frame of both tabs. They are about the parent, whose name therefore stands in the header. */
export function PregnancyTab({ children, headerButton, nowDt, overlay, profile, shortcutGroupKeyz }: Props) {
  const { childz } = useChildz()
  const { childAvatarz } = useChildAvatarz()
  const { userSelf } = useUserSelf()
  const isFocused = useIsFocused()
  return (
    <Screen
      statusBar={<StatusBar />}
      toast={
        <>
          {overlay}
          <Toast />
        </>
      }
    >
      {isFocused && (
        <ActivityShortcutItems
          {...profile}
          childz={childz}
          sectionInfoz={shortcutGroupKeyz.map((trackGroupKey) => ({ trackGroupKey }))}
        />
      )}
      <Header
        childAvatarz={childAvatarz}
        childKey={profile.childKey}
        childName={userSelf?.name}
        childz={childz}
        infoChildren={headerButton}
        navigation={useNavigation()}
        nowDt={nowDt}
      />
      {children}
    </Screen>
  )
}
