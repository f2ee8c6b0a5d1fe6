import { createContext, type ReactNode, use } from 'react'
import { View } from '~/platform/ui'
import { register } from './register'

export const AnchorRegistryContext = createContext<Map<string, View> | null>(null)

/** A place on a full page that an action can scroll to. */
export function ScrollAnchor({ children, sectionId }: { children: ReactNode; sectionId: string }) {
  const anchors = use(AnchorRegistryContext)
  if (!anchors) return children
  return <View ref={(view) => (view ? register(anchors, sectionId, view) : undefined)}>{children}</View>
}
