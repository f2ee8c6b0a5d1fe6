import { type ReactNode, useEffect } from 'react'
import { Sheet } from '~/kit/sheet/Sheet'
import type { ScreenProps } from '~/navigation'
import { ActivityIndicator, View } from '~/platform/ui'
import { Body } from '~/ui/text'
import { TouchableView } from '~/ui/touchable'
import { useUi } from '~/ui/uiConfig'
import { isEqual } from '~/util/value'
import { lazyPagePath, lazySlideUpPath, type pageRoute, slideUpRoute } from '../action/ActionRunner'
import { toFields, toText } from '../document/parse'
import { DynamicView } from '../render/DynamicView'
import { LayoutView } from '../render/LayoutView'
import { LeftOutOnError } from '../render/LeftOutOnError'
import { usePage } from './usePage'

type Props = ScreenProps<typeof pageRoute | typeof slideUpRoute | typeof lazyPagePath | typeof lazySlideUpPath>

/** The screen of every content page, full or as a sheet: the page, or what stands in for it. */
export function PageRenderer({ navigation, route }: Props) {
  const { navigationOptions: shownOptions, path } = toFields(route.params) ?? {}
  // Without a readable path the page is "index".
  const { failure, page, standIn } = usePage(toText(path) ?? 'index')
  const inSheet = route.name === slideUpRoute || route.name === lazySlideUpPath
  // Only the lazy routes show a spinner; the others stay empty until there is something to draw.
  const isLazy = route.name === lazyPagePath || route.name === lazySlideUpPath

  const options = page?.navigationOptions
  useEffect(() => {
    // Setting the parameters renders this screen again, and the comparison is what ends that loop.
    // It goes by content, since equal options may come in new objects.
    if (options && !isEqual(options, shownOptions)) navigation.setParams({ navigationOptions: options })
  }, [navigation, options, shownOptions])

  const goBack = () => navigation.goBack()
  // A sheet has a back control in its header, so only a full screen gets one beside the text.
  const failed = (text: string) => <Failure onBack={inSheet ? undefined : goBack} text={text} />
  const content = (
    <LeftOutOnError instead={failed('This page could not be shown.')} of={page ?? standIn}>
      {page ? (
        <DynamicView inSheet={inSheet} layout={page.layout ?? {}} navigation={navigation} />
      ) : standIn ? (
        <LayoutView inSheet={inSheet} layout={standIn} navigation={navigation} />
      ) : failure !== undefined ? (
        failed(failure)
      ) : (
        isLazy && <Waiting />
      )}
    </LeftOutOnError>
  )
  if (!inSheet) return content
  return (
    <Sheet headerBackOnPress={goBack} navigation={navigation} onDismiss={goBack} title={toText(options?.title)}>
      {content}
    </Sheet>
  )
}

/** Of a page's options only the title reaches the navigator, which takes code and styles in the others. */
PageRenderer.navigationOptions = ({ route }: Props) => {
  // Read from the parameters, because this function runs outside the component and can't see the
  // loaded page. Until the effect above has run, the title is whatever the caller passed along, if
  // anything.
  const title = toText(toFields(toFields(route.params)?.navigationOptions)?.title)
  return title ? { title } : {}
}

const Waiting = () => (
  <Centered>
    <ActivityIndicator accessibilityLabel="Loading" color={useUi().color.kuviBlueWhite} size="large" />
  </Centered>
)

/**
 * The alert role lets a screen reader announce the text when it appears.
 */
const Failure = ({ onBack, text }: { onBack: (() => void) | undefined; text: string }) => (
  <Centered>
    {onBack && (
      <TouchableView accessibilityLabel="Back" onPress={onBack} style={back}>
        <Body size={32} style={{ fontWeight: '300' }}>
          ‹
        </Body>
      </TouchableView>
    )}
    <View role="alert" style={{ gap: 8, marginHorizontal: 32 }}>
      <Body center color="grayMedium">
        Something went wrong.
      </Body>
      <Body center color="grayWarm" size={13}>
        {text}
      </Body>
    </View>
  </Centered>
)

const Centered = ({ children }: { children: ReactNode }) => (
  <View style={{ backgroundColor: useUi().color.whiteSurface, flex: 1, justifyContent: 'center' }}>{children}</View>
)

/**
 * Taken out of the layout, so that the back control stays in the corner and doesn't push the text
 * off centre.
 */
const back = {
  left: 0,
  paddingBottom: 12,
  paddingHorizontal: 20,
  paddingTop: 56,
  position: 'absolute',
  top: 0,
} as const
