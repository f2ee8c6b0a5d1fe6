import { Children, type ReactNode, useState } from 'react'
import { type StyleProp, View, type ViewStyle } from 'react-native'
import { wrapperOf } from './wrappers'

export interface HorizontalPagerProps {
  /** The page on show. */
  index: number
  children: ReactNode
  style?: StyleProp<ViewStyle>
}

/** Pages side by side, one on show. All stay mounted, so that a page keeps its scroll position and typed texts; those beside take no presses and no focus. */
export function HorizontalPager({ index, children, style }: HorizontalPagerProps) {
  return (
    <View style={[frame, style]}>
      <div className="ui-pager" style={{ transform: `translateX(${-100 * index}%)` }}>
        {Children.toArray(children).map((page, at) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: a page is its position
          <div key={at} className="ui-page" inert={at !== index} data-off={at !== index || undefined}>
            {page}
          </div>
        ))}
      </div>
    </View>
  )
}

// not "hidden", which a browser still scrolls: a field that gets the focus while its page slides would leave the page askew
const frame = { flex: 1, overflow: 'clip' as ViewStyle['overflow'] }

export interface PagerState {
  pagerIndex: number
  onChangePagerIndex: (index: number) => void
}

/** @public */
export const withPagerState = wrapperOf((): PagerState => {
  const [pagerIndex, onChangePagerIndex] = useState(0)
  return { pagerIndex, onChangePagerIndex }
})
