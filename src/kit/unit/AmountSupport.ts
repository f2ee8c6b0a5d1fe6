/*
 * Ties the editor's hooks to the unit helpers for one kind of entry. The neighbours that
 * `loadExtraData` fetches supply the entry before, whose units fill in where the config holds no
 * last choice. One list of names decides both which units are started and which are compared on
 * closing.
 */
import type { AmountName } from '~/commons/fields'
import type { TrackTypeKey } from '~/commons/types'
import type { NextPrevTrack } from '~/model/familyModel/trackModel/NextPrevTrackModel'
import type { LocalActivityConfig } from '~/model/userModel/localConfigz'
import { type EditorForm, EditorSupport, loadNeighbours, type OpenEditor } from '../editor'
import { applyLastUnits, hasAmountChanges } from './units'

/** For a kind with amounts: they start in the units used last, and a unit alone is no reason to ask before closing. */
export class AmountSupport extends EditorSupport<EditorForm, NextPrevTrack> {
  private readonly trackTypeKey: TrackTypeKey
  private readonly names: readonly AmountName[]

  constructor(trackTypeKey: TrackTypeKey, names: readonly AmountName[]) {
    super()
    this.trackTypeKey = trackTypeKey
    this.names = names
  }

  override loadExtraData(fs: OpenEditor<EditorForm>): Promise<NextPrevTrack> {
    return loadNeighbours(fs)
  }

  /**
   * Changes the form in place and returns it. Without a `prevTrack`, a unit that the config lacks
   * stays as the form has it.
   */
  override applyLocalActivityConfig(form: EditorForm, config: LocalActivityConfig, extra: Partial<NextPrevTrack>) {
    return applyLastUnits(form, this.trackTypeKey, this.names, config, extra.prevTrack)
  }

  override hasChanges(form: EditorForm, initialForm: EditorForm): boolean {
    return hasAmountChanges(form, initialForm, this.names)
  }
}
