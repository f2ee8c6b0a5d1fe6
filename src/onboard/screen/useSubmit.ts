import { useRef, useState } from 'react'
import { translateFormError } from '~/component'
import type { TranslatedFormError } from '~/ui/Screen'
import type { FormErrorMap } from '~/util/formError'
import { FormError } from '~/util/formError'

export interface SubmitState {
  readonly isBusy: boolean
  /** It takes so long that there is probably no network. */
  readonly isWaiting?: boolean
  readonly formError?: TranslatedFormError
}

/** Runs what a button starts, once at a time, and knows what the screen has to say about it. */
export function useSubmit(
  onFailure: (error: unknown) => void,
): [state: SubmitState, submit: (action: () => Promise<unknown>) => Promise<void>] {
  const [state, setState] = useState<SubmitState>({ isBusy: false })
  const isBusy = useRef(false)
  const end = (ended: SubmitState) => {
    isBusy.current = false
    setState(ended)
  }
  const submit = async (action: () => Promise<unknown>) => {
    if (isBusy.current) return
    isBusy.current = true
    setState({ isBusy: true })
    const wait = setTimeout(() => setState({ isBusy: true, isWaiting: true }), WAIT_MILLIS)
    try {
      await action()
      // by then the next screen is there; if something has gone wrong with it, the button works again
      setTimeout(() => end({ isBusy: false }), LEAVE_MILLIS)
    } catch (error) {
      onFailure(error)
      end({ isBusy: false, formError: toScreenError(error) })
    } finally {
      clearTimeout(wait)
    }
  }
  return [state, submit]
}

const WAIT_MILLIS = 5000
const LEAVE_MILLIS = 3000

/** These screens have no field to show an error beside. */
function toScreenError(error: unknown): TranslatedFormError {
  const formError: FormErrorMap = error instanceof FormError ? error.formError : { form: 'unknown' }
  return { form: Object.values(translateFormError(formError))[0] }
}
