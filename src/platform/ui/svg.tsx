/** Vector shapes for charts, in the points of their frame. */
import type { ReactNode } from 'react'

interface Paint {
  fill?: string
  stroke?: string
  strokeWidth?: number
  testID?: string
}

interface SvgProps {
  width: number
  height: number
  /** What a screen reader says in its place. */
  accessibilityLabel: string
  children: ReactNode
}

/** Shapes may reach beyond its edges, and none takes a press. */
export function Svg({ accessibilityLabel, ...props }: SvgProps) {
  return (
    <svg {...props} aria-label={accessibilityLabel} role="img" style={{ overflow: 'visible', pointerEvents: 'none' }} />
  )
}

export function Path({ testID, ...props }: Paint & { d: string; strokeDasharray?: string; strokeLinecap?: 'round' }) {
  return <path data-testid={testID} fill="none" strokeLinejoin="round" {...props} />
}

export function Circle({ testID, ...props }: Paint & { cx: number; cy: number; r: number }) {
  return <circle data-testid={testID} {...props} />
}

interface SvgTextProps extends Pick<Paint, 'fill'> {
  /** Of its middle. */
  x: number
  /** Of its base line. */
  y: number
  fontSize: number
  fontWeight?: 'bold'
  children: string
}

export const SvgText = (props: SvgTextProps) => (
  <text fontFamily="system-ui, sans-serif" textAnchor="middle" {...props} />
)
