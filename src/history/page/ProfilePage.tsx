import { type ReactNode, useMemo } from 'react'
import type { TrackTypeKey } from '~/commons/types'
import { Loaded, useChildz, useFamilyUserConfig } from '~/component/model'
import { NoRows } from '~/kit/trackList'
import type { ListedChild } from '~/model/childType'
import { FamilyUserConfigKeyz } from '~/model/userConfigTrack'
import type { ProfileParams } from '~/navigation/params'
import { Screen } from '~/ui/Screen'

export interface ShownProfile extends ProfileParams {
  child: ListedChild
  /** What the user records for it. */
  trackTypeKeyz: readonly TrackTypeKey[]
}

interface Props {
  /** As the route names it, so perhaps from a link. */
  childKey: string | null | undefined
  children: (profile: ShownProfile) => ReactNode
}

/** The frame of a page about one profile. Its content only ever gets a profile that the user has. */
export function ProfilePage({ childKey, children }: Props) {
  const profiles = useChildz()
  const child = profiles.childz?.find(({ key }) => key === childKey)
  return (
    <Screen safeAreaInset={{ bottom: 'skip', top: 'skip' }} scroll={false}>
      <Loaded of={[profiles]}>
        {() => (child ? <Configured child={child} draw={children} key={child.key} /> : <NoData />)}
      </Loaded>
    </Screen>
  )
}

function Configured({ child, draw }: { child: ListedChild; draw: Props['children'] }) {
  const config = useFamilyUserConfig(child)
  const { familyUserConfig } = config
  const profile = useMemo(() => {
    const { trackTypeKeyz } = FamilyUserConfigKeyz.from(familyUserConfig, child)
    return { child, childKey: child.key, familyKey: child.familyKey, trackTypeKeyz }
  }, [child, familyUserConfig])
  return <Loaded of={[config]}>{() => draw(profile)}</Loaded>
}

/** For a link that names something that isn't there. */
export const NoData = () => <NoRows label="No data" loaded />
