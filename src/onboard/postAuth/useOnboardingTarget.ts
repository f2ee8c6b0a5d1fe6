import { useEffect, useRef, useState } from 'react'
import { named } from '~/client/log'
import {
  allOf,
  type Read,
  useChildz,
  useDeletedChildz,
  useFamilyInvitezSelf,
  useFamilySelfKey,
  useLocalConfig,
  useRootModel,
} from '~/component/model'
import type { RootModel } from '~/model/rootModel/RootModel'
import { type AppState, getAppState, off, on } from '~/model/util/appState'
import { checkPermissions, type PermissionState } from '~/native/notification'
import { getTargetRoute, type OnboardingRoute } from './getTargetRoute'

const log = named('hooks/useOnboardingTarget')

interface OnboardingTarget extends Pick<Read, 'error' | 'retry'> {
  target: OnboardingRoute | null
  isLoading: boolean
  isComplete: boolean
}

/** What a new user still has to be asked. */
export function useOnboardingTarget(): OnboardingTarget {
  const rootModel = useRootModel()
  const { facts, error, retry } = useFacts(rootModel)
  const target = facts && getTargetRoute(...facts)
  // no other fact may hold up who is set up: without a network, what an invitation says never comes
  const isComplete = useLocalConfig().localConfig?.onboardingCompleted === true
  useCompletionWithoutQuestions(rootModel, !!facts && !isComplete, target)
  return { target, isLoading: !facts && !isComplete, isComplete, error, retry }
}

type Facts = Parameters<typeof getTargetRoute>

/** Null until all of them are known. After that there are always some, or the splash screen would take a running screen away. */
function useFacts(rootModel: RootModel | null): { facts: Facts | null } & Pick<Read, 'error' | 'retry'> {
  const settings = useLocalConfig()
  const { error, loaded, retry } = allOf(
    useChildz(),
    useDeletedChildz(),
    useFamilyInvitezSelf(),
    useFamilySelfKey(),
    settings,
  )
  const permission = usePermission(settings.localConfig)
  const last = useRef<{ rootModel: RootModel; facts: Facts }>(null)

  if (rootModel && loaded && permission) {
    const { childz, deletedChildz, familyInvitezSelf, familySelfKey, localConfig } = loaded
    last.current = {
      rootModel,
      facts: [childz, deletedChildz, familyInvitezSelf, familySelfKey, localConfig, permission],
    }
  }
  return { facts: rootModel && last.current?.rootModel === rootModel ? last.current.facts : null, error, retry }
}

/** Read again with every answer: one of them is to the question about notifications, and the user doesn't leave the app for it. */
function usePermission(answers: unknown): PermissionState | null {
  const [permission, setPermission] = useState<PermissionState | null>(null)
  // biome-ignore lint/correctness/useExhaustiveDependencies: see above
  useEffect(() => {
    let isOld = false
    const check = async () => {
      const read = await checkPermissions()
      if (!isOld) setPermission(read)
    }
    const onChange = (appState: AppState) => void (appState === 'foreground' && check())
    on('change', onChange)
    // in the background no event has asked yet
    if (getAppState() === 'background') void check()
    return () => {
      isOld = true
      off('change', onChange)
    }
  }, [answers])
  return permission
}

/** Somebody who has used the app before has nothing to answer, so no answer of theirs would ever end the questions. */
function useCompletionWithoutQuestions(
  rootModel: RootModel | null,
  isOpen: boolean,
  target: OnboardingRoute | null,
): void {
  // whose questions end with an answer, and whose end was tried already
  const settled = useRef<RootModel>(null)
  useEffect(() => {
    if (!rootModel || !isOpen || settled.current === rootModel) return
    settled.current = rootModel
    if (target) return
    rootModel
      .user()
      .localConfig()
      .setItemz({ onboardingCompleted: true })
      .then(() => log.debug('migrated onboardingCompleted=true for legacy user'))
      .catch((error) => log.warn('legacy onboardingCompleted migration failed', error))
  }, [rootModel, isOpen, target])
}
