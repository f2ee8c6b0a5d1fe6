import { type Ref, use } from 'react'
import { View as BaseView, type ViewProps } from 'react-native'
import { InText, isPlain, resetStyles, toElementStyle } from './plain'

export type View = BaseView

/** Most views only place their children. The toolkit readies each one for gestures and for being measured, which costs more than drawing it. */
export function View(props: ViewProps & { ref?: Ref<BaseView> }) {
  if (!isPlain(props) || use(InText)) return <BaseView {...props} />
  return (
    <div {...toElementStyle([resetStyles.view$raw, props.style])} data-testid={props.testID}>
      {props.children}
    </div>
  )
}
