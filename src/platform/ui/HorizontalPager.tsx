import { Children, type ReactNode, useRef, useState } from 'react'
import { type StyleProp, View, type ViewStyle } from 'react-native'
import { usePageFocus } from './usePageFocus'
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
          <Page key={at} isOpener={at === 0} isShown={at === index}>
            {page}
          </Page>
        ))}
      </div>
    </View>
  )
}

function Page({ children, isOpener, isShown }: { children: ReactNode; isOpener: boolean; isShown: boolean }) {
  const ref = useRef<HTMLDivElement>(null)
  usePageFocus(ref, isShown && !isOpener)
  return (
    <div ref={ref} className="ui-page" inert={!isShown} data-off={!isShown || undefined}>
      {children}
    </div>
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
