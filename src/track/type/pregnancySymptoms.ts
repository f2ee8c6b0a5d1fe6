import type { Track, TrackForm } from '~/commons/types'
import { image, layers } from '~/static'
import type { Ui } from '~/ui/uiConfig'
import { Medical, rowsLine, symptomRows, toRows } from '../shared/medical'
import { joinNote } from '../shared/text'
import type { TrackTypeBase } from '../trackTypeBase'
import type { DetailItem, DetailOptions, DetailRecord } from '../types'

export function toPregnancySymptomsTrackTypeItem({ PerChild, TrackTypeItem, WatchSupport }: TrackTypeBase) {
  return class PregnancySymptomsTrackTypeItem extends Medical(WatchSupport(PerChild(TrackTypeItem))) {
    override label = 'Symptoms'
    override labelHistory = 'Symptom Entries'
    override readonly colorKey = 'cornflower'
    override readonly nav = '/pregnancy/activity/symptoms'
    override icons = {
      ...layers('section/sectionicon_pregnancysymptoms'),
      baseIcon: image('section/sectionicon_pregnancysymptomsbg'),
    }

    constructor() {
      super('PREGNANCY_SYMPTOMS', { childTypeKey: 'PREGNANCY' })
    }

    override getDetailItemz(track: TrackForm, _ui?: Ui): DetailItem[] | undefined {
      return toRows(...symptomRows(track))
    }

    override getMedicalNote(track: TrackForm, _ui?: Ui): string | undefined {
      return joinNote(rowsLine(this.getDetailItemz(track)), track.note)
    }

    override toDetail(track: Track, nowDt: Date, ui: Ui, options?: DetailOptions): DetailRecord {
      return { ...this.toDetailBase(track, nowDt, ui, options), note: this.getMedicalNote(track) }
    }
  }
}
