/*
 * Builds a section whose header opens and closes its body. `Section` holds no state: it draws what
 * `collapsed` says and reports a press through `onCollapse`. `withExpandState` wraps such a
 * component and keeps the value itself, for owners that don't.
 */
import { type ComponentType, type ReactNode, type Ref, useState } from 'react'
import { type AccessibilityState, assignStatic, View, withScrollToViewAfterExpanded } from '~/platform/ui'
import { omitStyle, partitionStyle, pickStyle } from '~/ui/style'
import { TouchableView } from '~/ui/touchable'
import { useUi } from '~/ui/uiConfig'
import { Caret } from './Caret'
import { LabeledRow, type LabeledRowProps } from './LabeledRow'
import { SlideOpenView } from './SlideOpenView'

export interface ExpandProps extends Omit<LabeledRowProps, 'fixedChildren' | 'tagSecret'> {
  /**
   * Absent, null and false all count as open for the header and its caret.
   */
  collapsed?: boolean | null
  onCollapse?: (collapsed: boolean) => void
  onAfterExpanded?: () => void
  disabled?: boolean
  tagClick?: string | null
  /**
   * Handed to the header row as its `tagSecret`.
   */
  tagSecretLabel?: boolean
  accessibilityState?: AccessibilityState
  /** What the section holds. */
  children?: ReactNode
  ref?: Ref<View>
}

function Section({
  accessibilityState,
  children,
  collapsed,
  disabled,
  onAfterExpanded,
  onCollapse,
  ref,
  style,
  tagClick,
  tagSecretLabel,
  ...header
}: ExpandProps) {
  const ui = useUi()
  const [outer, inner] = partitionStyle(style, 'outer')
  // Goes to both the touchable and the row inside it, so that the two keep the same shape.
  const headerShape = pickStyle(outer, 'borderRadius', 'size')
  return (
    // a height is the header's: on the whole section it would cut the opened body off
    <View ref={ref} style={[{ backgroundColor: ui.color.whiteSurface }, omitStyle(outer, 'height', 'maxHeight')]}>
      <TouchableView
        accessibilityState={{ expanded: !collapsed, ...accessibilityState }}
        disabled={disabled}
        onPress={() => onCollapse?.(!collapsed)}
        style={headerShape}
        tagClick={tagClick}
      >
        <LabeledRow {...header} fixedChildren style={[inner, headerShape]} tagSecret={tagSecretLabel}>
          <Caret color={disabled ? ui.color.grayMedium : ui.color.kuviBlueWhite} to={collapsed ? 'down' : 'up'} />
        </LabeledRow>
      </TouchableView>
      <SlideOpenView collapsed={collapsed} onAfterExpanded={onAfterExpanded}>
        {children}
      </SlideOpenView>
    </View>
  )
}

const Scrolling = withScrollToViewAfterExpanded(Section)

/** A section that a press on its header opens and closes. */
export const Expand = Object.assign(Scrolling, { WithState: withExpandState(Scrolling), withExpandState })

interface Collapsible {
  collapsed?: boolean | null
  onCollapse?: (collapsed: boolean) => void
}

/** Keeps `collapsed` for screens that don't hold it themselves; a later change of the property still counts. */
export function withExpandState<P extends object>(
  Component: ComponentType<P>,
): ComponentType<Omit<P, keyof Collapsible> & Collapsible> {
  function WithExpandState(props: Omit<P, keyof Collapsible> & Collapsible) {
    // The property as last seen, kept apart from `collapsed` to tell a change by the owner from a
    // press.
    const [given, setGiven] = useState(props.collapsed)
    const [collapsed, setCollapsed] = useState<boolean | null>(props.collapsed || null)
    // Adjusts state during rendering, which React allows for a component's own state; storing the
    // new value ends the repetition. Example: the property is true and a press opens the section.
    // Further renders with true leave it open, while a change to false and later back to true
    // closes it.
    if (given !== props.collapsed) {
      setGiven(props.collapsed)
      setCollapsed(props.collapsed || null)
    }
    // The owner is told as well, but needn't answer: the section moves even if the property stays
    // as it was.
    const handleCollapse = (next: boolean) => {
      props.onCollapse?.(next)
      setCollapsed(next)
    }
    // The kept value and handler come after the spread, so they replace the owner's own.
    return <Component {...(props as P)} collapsed={collapsed} onCollapse={handleCollapse} />
  }
  return assignStatic(WithExpandState, Component)
}
