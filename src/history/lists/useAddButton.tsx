import { useCallback } from 'react'
import type { TrackTypeKey } from '~/commons/types'
import { HeaderButton } from '~/component'
import { useNavigation } from '~/navigation'
import type { ProfileParams } from '~/navigation/params'
import { openTarget } from '~/navigation/target'
import { TrackType } from '~/track/TrackType'
import { useHeaderRight } from '../page/useHeaderRight'

/** "Add" in the header: opens the editor, after asking for the type where there are several. */
export function useAddButton({ childKey, familyKey }: ProfileParams, trackTypeKeyz: readonly TrackTypeKey[]): void {
  const navigation = useNavigation()
  useHeaderRight(
    useCallback(
      ({ tintColor }) => {
        const open = (key: TrackTypeKey) =>
          openTarget(navigation, TrackType.byKey[key].getNavTarget({ childKey, familyKey }))
        const [first, second] = trackTypeKeyz
        const add = () =>
          second ? navigation.navigate('/select/trackType', { onChange: open, trackTypeKeyz }) : first && open(first)
        return <HeaderButton label="Add" onPress={add} style={{ color: tintColor }} testID="add" />
      },
      [childKey, familyKey, navigation, trackTypeKeyz],
    ),
  )
}
