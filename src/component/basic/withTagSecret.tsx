import type { ComponentType, Ref } from 'react'
import { tagSecret as mark } from '~/client/tag'
import { assignStatic } from '~/platform/ui'
import { Body, Title } from '~/ui/text'

/** Adds the property `tagSecret`: while it is true, recordings and captures leave the view out. */
export function withTagSecret<P extends object>(
  Component: ComponentType<P>,
): ComponentType<P & { tagSecret?: boolean }> {
  function WithTagSecret({ tagSecret, ...props }: P & { tagSecret?: boolean }) {
    const { ref } = props as { ref?: Ref<unknown> }
    const marked = (view: unknown) => {
      mark(view)
      if (typeof ref === 'function') ref(view)
      else if (ref) ref.current = view
    }
    // the key makes a new view when the mark goes, as a mark can't be taken back
    return <Component key={String(tagSecret === true)} {...(props as P)} {...(tagSecret === true && { ref: marked })} />
  }
  return assignStatic(WithTagSecret, Component)
}

export const SecretTitle = withTagSecret(Title)
export const SecretBody = withTagSecret(Body)
