/*
 * Decides at each scroll step which actions to run: for a depth reached, a move in a direction or
 * a watched section in sight. Depth and direction triggers come from setTriggers, in-view triggers
 * from the registry that sections enter themselves into. Between steps it keeps the last offset
 * and the thresholds that have fired, while each registry entry keeps its own fired triggers.
 */
import { toNumber } from '../document/parse'
import type { Action, Fields, Trigger } from '../document/types'

/**
 * The numbers in "fired" are positions in "triggers", so an entry's list must keep its order.
 */
export type InViewRegistry = Map<string, { view: unknown; triggers: readonly Trigger[]; fired: Set<number> }>

export interface ScrollStep {
  offset: number
  contentHeight: number
  visibleHeight: number
  /** Where a view lies in the scrolled content. */
  spanOf(view: unknown): { y: number; height: number } | null
}
type Execute = (actions: readonly Action[], extra?: Fields) => void

/** Runs a page's triggers as it scrolls, and remembers those that fire only once. */
export class ScrollTriggers {
  readonly inViewRegistry: InViewRegistry = new Map()
  private readonly firedThresholds = new Set<number>()
  private triggers: readonly Trigger[] = []
  private lastOffset = 0

  setTriggers(triggers: readonly Trigger[] = []): void {
    // Compared by content, since a page that arrives again brings equal triggers in new objects.
    // Any difference makes all thresholds ready again.
    if (JSON.stringify(triggers) !== JSON.stringify(this.triggers)) this.firedThresholds.clear()
    this.triggers = triggers
  }

  scrolled(step: ScrollStep, execute: Execute): void {
    for (const trigger of this.triggers) {
      if (trigger.type === 'scrollDepth') this.checkDepth(trigger, step, execute)
      if (trigger.type === 'scrollDirection') this.checkDirection(trigger, step, execute)
    }
    this.checkInView(step, execute)
    // Set last, so that all direction triggers of a step measure from the same previous offset.
    this.lastOffset = step.offset
  }

  private checkDepth({ actions, thresholds }: Trigger, step: ScrollStep, execute: Execute): void {
    const { contentHeight, offset, visibleHeight } = step
    // heights are rounded and offsets aren't: the end of a page would otherwise stay just short of 100
    const seen = contentHeight - (offset + visibleHeight) < 1 ? contentHeight : offset + visibleHeight
    // Content without height counts as depth 0, which avoids a division by zero.
    const depth = contentHeight ? (seen * 100) / contentHeight : 0
    for (const threshold of Array.isArray(thresholds) ? thresholds : []) {
      // Fired thresholds are shared by all triggers of the page: if two list 50, the earlier one
      // gets it.
      if (typeof threshold !== 'number' || depth < threshold || this.firedThresholds.has(threshold)) continue
      // Marked before the actions run, so that a step they might cause at once doesn't fire it
      // again.
      this.firedThresholds.add(threshold)
      execute(actions, { threshold: String(threshold) })
    }
  }

  private checkDirection({ actions, direction, minDelta }: Trigger, { offset }: ScrollStep, execute: Execute): void {
    const moved = offset - this.lastOffset
    // The least distance is 10 unless the trigger gives a number.
    const least = toNumber(minDelta) ?? 10
    if ((direction === 'up' && moved < -least) || (direction === 'down' && moved > least)) execute(actions)
  }

  private checkInView({ offset, spanOf, visibleHeight }: ScrollStep, execute: Execute): void {
    for (const [id, { fired, triggers, view }] of this.inViewRegistry) {
      const span = spanOf(view)
      // Spans that merely touch don't overlap, and a view that can't be measured is passed over.
      if (!span || span.y + span.height <= offset || span.y >= offset + visibleHeight) continue
      for (const [index, { actions, once }] of triggers.entries()) {
        // Only an explicit false lets a trigger fire again, and then at every step while the
        // section is in sight.
        if (once !== false && fired.has(index)) continue
        fired.add(index)
        execute(actions, { id })
      }
    }
  }
}
