import type { ReactNode } from 'react'
import { Loaded, useChildKey } from '~/component/model'
import { inScreen } from '~/kit/inScreen'
import { ChildTypeGuard } from '~/kit/profile'
import type { ProfileParams } from '~/navigation/params'

/** Draws a tab for the selected pregnancy. Who has none is offered their other profiles. */
export function ShownPregnancy({
  children,
}: {
  children: (profile: ProfileParams, dueDate?: Date | null) => ReactNode
}) {
  const selected = useChildKey()
  return (
    <ChildTypeGuard allowed="PREGNANCY">
      <Loaded frame={inScreen} of={[selected]}>
        {({ child, childKey, familyKey }) => children({ childKey, familyKey }, child.dueDate)}
      </Loaded>
    </ChildTypeGuard>
  )
}
