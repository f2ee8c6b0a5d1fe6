import type { ReactNode } from 'react'
import { Loaded, useChildKey } from '~/component/model'
import { ChildTypeGuard } from '~/kit/profile'
import type { ProfileParams } from '~/navigation/params'
import { Screen } from '~/ui/Screen'

/** Draws a tab for the selected pregnancy. Who has none is offered their other profiles. */
export function ShownPregnancy({
  children,
}: {
  children: (profile: ProfileParams, dueDate?: Date | null) => ReactNode
}) {
  const selected = useChildKey()
  return (
    <ChildTypeGuard allowed="PREGNANCY">
      <Loaded frame={(notice) => <Screen>{notice}</Screen>} of={[selected]}>
        {({ child, childKey, familyKey }) => children({ childKey, familyKey }, child.dueDate)}
      </Loaded>
    </ChildTypeGuard>
  )
}
