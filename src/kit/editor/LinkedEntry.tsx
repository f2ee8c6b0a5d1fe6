import type { ReactNode } from 'react'
import type { EditorNavigationOptions } from '~/component'
import { Loaded, useOnce } from '~/component/model'
import type { FamilyModel } from '~/model/familyModel/FamilyModel'
import type { Navigation } from '~/navigation'
import { EmptyText } from '~/ui/text'
import { Sheet } from '../sheet/Sheet'

interface Props {
  children: ReactNode
  entry: { childKey: string; trackKey: string }
  family: FamilyModel | undefined
  navigation: Navigation
  navigationOptions: EditorNavigationOptions
}

/** Around the editor of an entry that only a link names: for one that was deleted it would open blank, and look like an entry. */
export function LinkedEntry({ children, entry, family, navigation, navigationOptions }: Props) {
  const read = useOnce('isThere', family, (family) => isThere(family, entry))
  const frame = (notice: ReactNode) => (
    <Sheet
      headerBackOnPress={() => navigation.goBack()}
      headerRightTitle={false}
      navigation={navigation}
      navigationOptions={navigationOptions}
      onDismiss={() => navigation.goBack()}
    >
      {notice}
    </Sheet>
  )
  return (
    <Loaded frame={frame} of={[read]}>
      {({ isThere }) =>
        isThere ? children : frame(<EmptyText style={{ padding: 32 }}>This entry no longer exists.</EmptyText>)
      }
    </Loaded>
  )
}

async function isThere(family: FamilyModel, { childKey, trackKey }: Props['entry']): Promise<boolean> {
  const entry = family.child(childKey).track(trackKey)
  if (await entry.get()) return true
  // a notification may be faster than its entry
  if (!(await family.sync())) throw new Error('nobody knows whether the entry exists: the back end is away')
  return (await entry.get()) !== null
}
