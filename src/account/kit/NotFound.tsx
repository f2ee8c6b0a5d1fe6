import { useEffect, useState } from 'react'
import { useNavigation } from '~/navigation'
import { Screen } from '~/ui/Screen'
import { EmptyText } from '~/ui/text'

/** In the place of a page about something that isn't there: an old link names it, or somebody has just removed it. */
export function NotFound({ children }: { children: string }) {
  const navigation = useNavigation()
  const [isShown, setShown] = useState(false)
  useEffect(() => {
    // whoever has removed it themselves is on the way out by then
    const timer = setTimeout(() => setShown(true), 500)
    // the buttons of a form that stood here would still save it
    navigation.setOptions({ headerLeft: undefined, headerRight: undefined })
    return () => clearTimeout(timer)
  }, [navigation])
  return (
    <Screen>
      <EmptyText lineHeight={30} role="status" style={{ marginHorizontal: 32 }}>
        {isShown && children}
      </EmptyText>
    </Screen>
  )
}
