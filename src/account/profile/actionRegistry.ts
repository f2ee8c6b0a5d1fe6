import type { FormErrorMap } from '~/util/formError'

interface Actions {
  /** Answers with what went wrong. After a removal that has succeeded, the sheet is closed already. */
  stopTracking(): Promise<FormErrorMap | null>
  cancelStopTracking(): void
}

/** How the sheet that confirms a removal reaches the profile's form beneath it: the one that was opened last. */
export class ActionRegistry {
  readonly sheetRoute: `/account/family/${'child' | 'pregnancy'}/stopTracking`
  /** Counts removals, and those that were called off. */
  readonly event: string
  private held: readonly Actions[] = []

  constructor(kind: 'child' | 'pregnancy') {
    this.sheetRoute = `/account/family/${kind}/stopTracking`
    this.event = `delete_${kind}`
  }

  /** The answer takes back these actions only: a form that was open before stays within reach. */
  register(actions: Actions): () => void {
    this.held = [...this.held, actions]
    return () => {
      this.held = this.held.filter((each) => each !== actions)
    }
  }

  /** Nothing when no form is open. */
  invokeStopTracking(): Promise<FormErrorMap | null> | undefined {
    return this.held.at(-1)?.stopTracking()
  }

  invokeCancelStopTracking(): void {
    this.held.at(-1)?.cancelStopTracking()
  }
}

export const ChildActionRegistry = new ActionRegistry('child')
export const PregnancyActionRegistry = new ActionRegistry('pregnancy')
