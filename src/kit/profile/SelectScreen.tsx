import type { ReactElement, ReactNode } from 'react'
import { shadow } from '~/component/basic/shadow'
import type { Navigation } from '~/navigation'
import {
  FlatList,
  type FlatListProps,
  type ListRenderItem,
  SafeAreaView,
  useSwipeDown,
  View,
  type ViewProps,
} from '~/platform/ui'
import type { Style } from '~/ui/style'
import { Body } from '~/ui/text'
import { TouchableView } from '~/ui/touchable'
import { useUi } from '~/ui/uiConfig'

interface Item {
  readonly key: string
  readonly name?: string
}
interface SheetProps extends ViewProps {
  navigation: Pick<Navigation, 'goBack'>
  /** Below the content. */
  footerChildren?: ReactNode
}
export interface SelectScreenProps<T extends Item>
  extends Omit<FlatListProps<T>, 'data' | 'renderItem' | 'style'>,
    Pick<SheetProps, 'navigation' | 'footerChildren'> {
  data: readonly T[]
  onChange?: (key: T['key']) => void
  /** The rows have controls of their own. */
  diabledOnPress?: boolean
  renderItem?: (row: Parameters<ListRenderItem<T>>[0]) => ReactElement | null
}

/** A list to choose from, at the bottom of the screen beneath it. */
export function SelectScreen<T extends Item>({
  data,
  diabledOnPress,
  footerChildren,
  navigation,
  onChange,
  renderItem,
  ...props
}: SelectScreenProps<T>) {
  const ui = useUi()
  const choose = (key: T['key']) => {
    // the sheet goes first: what the choice opens must lie above the screen beneath it
    navigation.goBack()
    onChange?.(key)
  }
  return (
    <SelectSheet footerChildren={footerChildren} navigation={navigation}>
      <FlatList<T>
        ItemSeparatorComponent={SelectGap}
        bounces={false}
        contentContainerStyle={{ paddingBottom: 24, paddingTop: 16 }}
        indicatorStyle={ui.config.dark ? 'white' : 'default'}
        keyExtractor={({ key }) => key}
        {...props}
        data={data as T[]}
        renderItem={(row) => {
          const content = renderItem ? (
            renderItem(row)
          ) : (
            <View style={plain}>
              <Body numberOfLines={1}>{row.item.name}</Body>
            </View>
          )
          // within a disabled button, the row's own controls would count as disabled too
          if (diabledOnPress) return content
          return (
            <TouchableView
              onPress={() => choose(row.item.key)}
              style={{ touchColor: ui.color.grayLight }}
              testID={`select_${row.item.key}`}
            >
              {content}
            </TouchableView>
          )
        }}
        style={{ flexGrow: 0 }}
      />
    </SelectSheet>
  )
}

/** A white panel at the bottom, as high as its content but never over the upper part, where a press closes it. */
export function SelectSheet({ children, footerChildren, navigation, style, ...props }: SheetProps) {
  const ui = useUi()
  const panelRef = useSwipeDown(() => navigation.goBack())
  return (
    <SafeAreaView safeAreaInset={notBottom} style={{ flex: 1 }}>
      <TouchableView
        accessibilityLabel="Close"
        onPress={() => navigation.goBack()}
        style={above}
        testID="sheetBackdrop"
      />
      <View
        aria-label="Choose"
        {...props}
        ref={panelRef}
        role="dialog"
        style={[panel, shadow(ui, 0.18, -2, 12), { backgroundColor: ui.color.whiteSurface }, style]}
      >
        {children}
        {footerChildren}
        <SafeAreaView safeAreaInset={onlyBottom} />
      </View>
    </SafeAreaView>
  )
}

/** Room between two rows. */
export const SelectGap = ({ style }: { style?: Style }) => <View style={[{ height: 16 }, style]} />

const notBottom = { bottom: 'skip' } as const
const onlyBottom = { bottom: 'clear' } as const
const above = { flexGrow: 1, minHeight: '40%', touchColor: 'transparent' } as const
const panel = {
  borderTopLeftRadius: 14,
  borderTopRightRadius: 14,
  flexShrink: 1,
  minHeight: 0,
  overflow: 'hidden',
} as const
const plain = { justifyContent: 'center', minHeight: 48, paddingHorizontal: 16 } as const
