import type { TrendSelection } from '~/model/trend/timePeriod'
import { layers } from '~/static'
import { getImageProps } from '~/track/getImageProps'
import type { ImageLayer } from '~/track/types'
import type { Ui } from '~/ui/uiConfig'
import { EnumItem } from '~/util/enum'
import { Comparison } from './Comparison'
import type { GraphItem, TrendGraph, TrendOptions, TrendTypeProps } from './types'

/** One trend. It keeps nothing between calls: the same days and the same time give the same graph. */
export class TrendTypeItem extends EnumItem {
  readonly props: TrendTypeProps

  constructor(key: string, props: TrendTypeProps) {
    super(key)
    this.props = props
    // lists hand it around as a plain function
    this.getImageProps = this.getImageProps.bind(this)
  }

  get title(): string {
    return this.props.labelShort ?? this.props.label
  }

  getImageProps(ui: Ui): ImageLayer[] {
    const { colorIconBg, colorKey, icon } = this.props
    // not every theme has a shade of its own for icons
    const bgTintColorKey = colorIconBg && ui.color[colorIconBg] ? colorIconBg : colorKey
    return getImageProps({ ...layers(icon), bgTintColorKey }, ui)
  }

  /** The head of the graph alone, without the work for its single days. */
  toSummary(selection: TrendSelection, nowDt: Date, ui: Ui, options: TrendOptions): GraphItem {
    return new Comparison(this.props, selection, nowDt, ui, options).toHeadline()
  }

  toGraph(selection: TrendSelection, nowDt: Date, ui: Ui, options: TrendOptions): TrendGraph {
    return new Comparison(this.props, selection, nowDt, ui, options).toGraph()
  }
}
