import { useMemo } from 'react'
import type { Track } from '~/commons/types'
import { useModelValue, useRootModel } from '~/component/model'
import type { ListedChild } from '~/model/childType'
import { followedTrackz } from '~/model/reminder/plan'
import type { Reminderz } from '~/model/reminder/reminderzModel'
import { ReminderType } from '~/model/reminder/type'
import type { Maybe } from '~/util/maybe'

/**
 * The sessions that the pump reminder follows, for whoever is in several families: a card that went by those of its own family would
 * name a time at which nothing rings. Everybody else needs to read nothing for it.
 */
export function usePumpTrackz(
  childz: Maybe<readonly ListedChild[]>,
  reminderz: Maybe<Reminderz>,
): readonly Track[] | undefined {
  const user = useRootModel()?.user()
  const reminder = Object.values(reminderz ?? {}).find((each) => ReminderType.of(each)?.isOneForAllChildren)
  const familyKeyz = new Set(childz?.flatMap((child) => (child.childTypeKey === 'CHILD' ? child.familyKey : [])))
  const source = reminder && familyKeyz.size > 1 ? user : undefined
  const { childzTrackSummaryDayz } = useModelValue('childzTrackSummaryDayz', source?.childzTrackSummaryDayz())
  const { familyUserConfigz } = useModelValue('familyUserConfigz', source?.familyUserConfigz())
  return useMemo(
    // none is named while they aren't known
    () => source && reminder && (followedTrackz(reminder, { childz, childzTrackSummaryDayz, familyUserConfigz }) ?? []),
    [source, reminder, childz, childzTrackSummaryDayz, familyUserConfigz],
  )
}
