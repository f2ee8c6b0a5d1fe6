import type { ReactNode } from 'react'

export const BadgeSource = () => null
export const PageStoreProvider = ({ children }: { children: ReactNode }) => children
