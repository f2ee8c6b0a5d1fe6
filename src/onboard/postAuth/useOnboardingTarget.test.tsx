/*
 * Runs the hook in a hidden component tree against a fake user whose facts are fixed for each
 * test, then waits until its latest result matches. The path goes from follow, which builds the
 * user and draws, to Follower, which copies each result into latest, where the assertions poll it.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { RootModelContext } from '~/component/model'
import { drawHidden } from '~/component/model/testing/drawHidden'
import type { RootModel } from '~/model/rootModel/RootModel'
import { ModelEmitter } from '~/model/util/observable'
import { installPlatform } from '~/platform'
import { memoryPlatform } from '~/platform/memory'
import { useOnboardingTarget } from './useOnboardingTarget'

/** Without a value it never answers. */
class Fact extends ModelEmitter<unknown> {
  constructor(value: unknown) {
    super()
    this.value = value
  }
}

const newUser = {
  childz: [],
  deletedChildz: [],
  familyInvitezSelf: [],
  familyKeyz: [],
  familySelfKey: null,
  localConfig: {},
}

let latest: ReturnType<typeof useOnboardingTarget> | undefined
let end: () => void
afterEach(() => end())

function Follower() {
  latest = useOnboardingTarget()
  return null
}

/**
 * A given fact replaces the whole entry of newUser and isn't merged into it, and an explicit
 * undefined replaces it too. Each getter hands out one model made beforehand, so repeated calls
 * see the same object.
 */
function follow(facts: object) {
  const getters = Object.entries({ ...newUser, ...facts }).map(([name, value]) => {
    const model = new Fact(value)
    return [name, () => model]
  })
  const user = Object.fromEntries(getters)
  end = drawHidden(
    <RootModelContext value={{ user: () => user } as RootModel}>
      <Follower />
    </RootModelContext>,
  ).end
}

test('who is set up gets into the app, also when their invitations can’t be read', async () => {
  follow({ familyInvitezSelf: undefined, localConfig: { onboardingCompleted: true } })
  await vi.waitFor(() => expect(latest).toMatchObject({ isComplete: true, isLoading: false }))
})

test('an app that starts in the background knows its first question', async () => {
  const phone = memoryPlatform()
  installPlatform(phone)
  // Has to come before follow: the hook's effect looks at the state when it mounts, and a change
  // made earlier reaches no listener of its own.
  phone.host.setAppState('background')
  follow({})
  await vi.waitFor(() => expect(latest).toMatchObject({ isLoading: false, target: '/postAuth/family/create' }))
})
