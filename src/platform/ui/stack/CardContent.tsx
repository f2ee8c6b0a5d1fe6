import { StyleSheet, View, type ViewProps } from 'react-native'

/**
 * The frame of each screen in a stack; the build puts it in place of the navigator's own (`vite.config.ts`). That one is made for
 * documents that scroll, which ours never does: for every screen that opens, it measures the body and rewrites a style of the root,
 * and the browser goes through all elements of the app again.
 */
export function CardContent({ enabled, layout, style, ...props }: ViewProps & { enabled: boolean; layout: object }) {
  return <View {...props} pointerEvents="box-none" style={[styles.card, style]} />
}

const styles = StyleSheet.create({ card: { flex: 1, overflow: 'hidden' } })
