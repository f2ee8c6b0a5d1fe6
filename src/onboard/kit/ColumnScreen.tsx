import { View } from '~/platform/ui'
import { Screen as AppScreen, type ScreenFrameProps, StatusBar } from '~/ui/Screen'
import { partitionStyle } from '~/ui/style'

/** From the column's content to the edge of the screen. */
export const screenMargin = 20

/** The app's frame around one column, which stays narrow enough to read on a wide screen. */
export function ColumnScreen({ children, scroll = true, statusBar, style, ...props }: ScreenFrameProps) {
  const [outer, inner] = partitionStyle(style, 'outer')
  return (
    <AppScreen
      {...props}
      scroll={scroll}
      statusBar={statusBar ?? <StatusBar />}
      style={[{ paddingBottom: 0, paddingTop: 0 }, outer]}
    >
      <View style={[column, !scroll && fill, inner]}>{children}</View>
    </AppScreen>
  )
}

const column = {
  alignItems: 'stretch',
  alignSelf: 'center',
  maxWidth: 448,
  paddingHorizontal: screenMargin,
  paddingVertical: 16,
  width: '100%',
} as const
// a page that doesn't scroll shares its height out among its parts
const fill = { flex: 1, minHeight: 0 } as const
