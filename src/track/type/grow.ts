import { amountOf } from '~/commons/fields'
import { decimalDigits } from '~/commons/type/grow'
import type { Track, TrackForm } from '~/commons/types'
import { length, mass } from '~/commons/unit'
import { layers } from '~/static'
import type { Ui } from '~/ui/uiConfig'
import { char } from '~/util/char'
import { date } from '~/util/format'
import type { FormErrorMap } from '~/util/formError'
import { percentile } from '../growth'
import { convertAmount, formatAmount } from '../shared/amount'
import { joinErrors, rangeError } from '../shared/formErrors'
import type { TrackTypeBase } from '../trackTypeBase'
import type { DetailOptions, DetailRecord, FieldInfo, GetImageProps, IconSpec } from '../types'

const heightIcons = layers('section/sectionicon_growheight')
const weightIcons = layers('section/sectionicon_growweight')
const headSizeIcons = layers('section/sectionicon_growheadsize')

/** Up to three measures of a child on one date. */
export function toGrowTrackTypeItem({ PerChild, TrackTypeItem }: TrackTypeBase) {
  return class GrowTrackTypeItem extends PerChild(TrackTypeItem) {
    readonly decimalDigits = decimalDigits
    override label = 'Growth'
    override readonly colorKey = 'softGreen'
    override readonly colorIconBg = 'softGreenIcon'
    override readonly nav = '/activity/grow'
    override inToday = false
    override icons = heightIcons
    override fieldInfoz: readonly FieldInfo[] = [
      {
        key: 'weight',
        fieldKey: 'weight',
        label: 'Weight',
        unitType: mass,
        unitKeyFieldKey: 'weightUnitKey',
        percentileUnitKey: 'KG',
        decimalDigits: decimalDigits.weight,
        getImageProps: this.withIcons(weightIcons),
      },
      {
        key: 'height',
        fieldKey: 'height',
        label: 'Height',
        labelOnboard: 'Growth',
        unitType: length,
        unitKeyFieldKey: 'heightUnitKey',
        percentileUnitKey: 'CM',
        decimalDigits: decimalDigits.height,
        getImageProps: this.withIcons(heightIcons),
      },
      {
        key: 'headSize',
        fieldKey: 'headSize',
        label: `Head${char.nbsp}Size`,
        unitType: length,
        unitKeyFieldKey: 'headSizeUnitKey',
        percentileUnitKey: 'CM',
        decimalDigits: decimalDigits.headSize,
        getImageProps: this.withIcons(headSizeIcons),
      },
    ]

    constructor() {
      super('GROW')
    }

    withIcons(icons: IconSpec): GetImageProps {
      return (ui, options) => this.getImageProps(ui, options, icons)
    }

    override formError(form: TrackForm, nowDt: Date): FormErrorMap | undefined {
      const isEmpty = this.fieldInfoz.every(({ fieldKey }) => !form[fieldKey])
      const errors = this.fieldInfoz.map(({ fieldKey }) => [
        fieldKey,
        isEmpty ? 'requiredOne' : rangeError(form[fieldKey], '0.001', '999.999'),
      ])
      return joinErrors(super.formError(form, nowDt), Object.fromEntries(errors))
    }

    /** The row of one measure that the record holds. */
    override toSectionDetail(
      track: Track,
      info: FieldInfo,
      nowDt: Date,
      ui: Ui,
      options?: DetailOptions,
    ): DetailRecord {
      return {
        ...this.toDetail(track, nowDt, ui, options),
        amount: formatAmount(info.unitType, amountOf(track, info.fieldKey), ui),
        detail: date(track.beginDt, nowDt, { ...ui, today: false, year: true }),
        getImageProps: info.getImageProps,
        label: info.label,
      }
    }

    override toHistoryDetail(
      track: Track,
      info: FieldInfo,
      nowDt: Date,
      ui: Ui,
      options?: DetailOptions,
    ): DetailRecord {
      return this.toSectionDetail(track, info, nowDt, ui, options)
    }

    /** The share of children of that age and sex who measure less, from 0 to 1. */
    toPercentile(track: TrackForm, info: FieldInfo, birthDate: Date | undefined, sex = 'FEMALE'): number | undefined {
      const value = convertAmount(info.unitType, amountOf(track, info.fieldKey), info.percentileUnitKey)
      return percentile(value?.toNumber(), track.beginDt, birthDate, info.fieldKey, sex)
    }
  }
}
