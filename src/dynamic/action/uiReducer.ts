/*
 * Folds a batch of changes, in order, into a new state and leaves the old one untouched, so that a
 * later change in the batch builds on the earlier ones.
 */
import type { Fields } from '../document/types'

/** What the presses on a page or a card have changed about it. */
export interface UiState {
  /** By section id. */
  readonly styleMode: ReadonlyMap<string, string>
  readonly varOverrides: Fields
}

export type UiChange =
  { type: 'setStyleMode'; id: string; mode: string } | { type: 'setVar'; key: string; value: unknown }

export const untouched: UiState = { styleMode: new Map(), varOverrides: {} }

export const uiReducer = (state: UiState, batch: readonly UiChange[]): UiState => batch.reduce(apply, state)

function apply(state: UiState, change: UiChange): UiState {
  if (change.type === 'setVar') return { ...state, varOverrides: { ...state.varOverrides, [change.key]: change.value } }
  // A section without an entry counts as 'default', so its first toggle gives 'alt'; any mode
  // other than 'default' toggles back to 'default'.
  const toggled = (state.styleMode.get(change.id) ?? 'default') === 'default' ? 'alt' : 'default'
  const mode = change.mode === 'toggle' ? toggled : change.mode
  return { ...state, styleMode: new Map(state.styleMode).set(change.id, mode) }
}
