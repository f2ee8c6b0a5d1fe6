import { type ComponentType, lazy, Suspense, useEffect, useRef, useState } from 'react'
import { Button } from '~/component'
import { buildVariant, versionCode, versionName } from '~/native/device'
import type { ScreenProps } from '~/navigation'
import { alert, LinearGradient, ScrollView, type ScrollViewRef, usePainted, View, type ViewStyle } from '~/platform/ui'
import { useReducedMotion } from '~/router/useMotion'
import { useIsOwnerAway } from '~/session/rootModel'
import { Themed, useUi } from '~/ui/uiConfig'
import { ColumnScreen, screenMargin } from '../kit'
import { logInLabel } from '../signIn/fields'
import { CarouselIndicator } from './CarouselIndicator'
import { Paging } from './Paging'
import { SlideSplash } from './SlideSplash'

// the others show what can be recorded, and come with all of its pictures while the first one is looked at
const later = (name: 'SlideActivity' | 'SlideCaregiver' | 'SlideSchedule' | 'SlideDark') =>
  lazy<ComponentType>(() =>
    import('./laterSlides').then(
      (slides) => ({ default: slides[name] }),
      // without a network, the ways in below still say what is wrong
      () => ({ default: () => null }),
    ),
  )
const SlideDark = later('SlideDark')
const slides = [SlideSplash, later('SlideActivity'), later('SlideCaregiver'), later('SlideSchedule'), SlideDark]
const dots = slides.map(() => ({}))

/** What somebody sees first: five slides about the app, and the ways in. */
export function OnboardScreen({ navigation }: ScreenProps<'/auth/onboard'>) {
  const [width, setWidth] = useState(0)
  const [selectedIndex, setSelectedIndex] = useState(0)
  const [paging] = useState(() => new Paging(slides.length, setSelectedIndex))
  const scrollView = useRef<ScrollViewRef>(null)
  const hasLaterSlides = usePainted(width > 0)
  const active = useUi()
  const ui = slides[selectedIndex] === SlideDark ? active.dark : active

  // who comes back sees the first slide. On leaving, a glide to a pressed dot may still carry the strip on for a moment
  useEffect(() => {
    const showFirst = () => {
      paging.jump(0)
      scrollView.current?.scrollTo({ x: 0, animated: false })
    }
    const ends = [navigation.addListener('blur', showFirst), navigation.addListener('focus', showFirst)]
    return () => {
      for (const end of ends) end()
    }
  }, [navigation, paging])

  const isOwnerAway = useIsOwnerAway()
  // or they would take their entries for lost, and sign up anew
  useEffect(() => {
    if (isOwnerAway && navigation.isFocused()) navigation.navigate('/auth/logIn')
  }, [isOwnerAway, navigation])

  return (
    <Themed ui={ui}>
      <ColumnScreen scroll={false}>
        <View onLayout={({ nativeEvent }) => setWidth(nativeEvent.layout.width)} style={[area, usePlayState()]}>
          <ScrollView
            aria-label="About the app"
            bounces={false}
            contentContainerStyle={content}
            focusable
            horizontal
            onScroll={({ nativeEvent }) => paging.scrolled(nativeEvent.contentOffset.x, width)}
            ref={scrollView}
            role="region"
            scrollEventThrottle={60}
            showsHorizontalScrollIndicator={false}
            style={[pages, width ? snapping : { opacity: 0 }]}
            testID="carousel"
          >
            <View style={{ flexShrink: 1, height: 64 }} />
            <View style={row}>
              {slides.map((Slide, index) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: there are always the same slides
                <View key={index} style={[page, { width }]} testID={`slide_${index}`}>
                  <Suspense>{(index === 0 || hasLaterSlides) && <Slide />}</Suspense>
                </View>
              ))}
            </View>
          </ScrollView>
          <CarouselIndicator
            data={dots}
            onChange={(index) => scrollView.current?.scrollTo({ x: index * width, animated: true })}
            style={indicator}
            testID="carouselIndicator"
            value={selectedIndex}
          />
          <Edge side="left" />
          <Edge side="right" />
        </View>
        <Button
          label="Get Started"
          onPress={() => navigation.navigate('/auth/registerLogIn')}
          tagClick="next_onboard"
          testID="next"
        />
        <Button
          label={logInLabel}
          onLongPress={() => alert(version)}
          onPress={() => navigation.navigate('/auth/logIn')}
          secondary
          style={{ marginTop: 8 }}
          tagClick="login_onboard"
          testID="logIn"
        />
      </ColumnScreen>
    </Themed>
  )
}
OnboardScreen.navigationOptions = { headerShown: false }

const version = `v${versionName} (${versionCode})${buildVariant === 'release' ? '' : ` ${buildVariant}`}`

/** Neighbouring slides fade out at the edge of the screen. */
function Edge({ side }: { side: 'left' | 'right' }) {
  const ui = useUi()
  const { warmNeutral, warmNeutral00 } = ui.color
  const colors = side === 'left' ? [warmNeutral, warmNeutral00] : [warmNeutral00, warmNeutral]
  return (
    <LinearGradient colors={colors} end={{ x: 1, y: 0.5 }} start={{ x: 0, y: 0.5 }} style={[edge, { [side]: 0 }]} />
  )
}

/** The slides stand still for people who asked their phone for less motion. */
const usePlayState = () => (useReducedMotion() ? ({ '--slides': 'paused' } as ViewStyle) : undefined)

const area = { flex: 1, marginHorizontal: -screenMargin, minHeight: 0 } as const
const pages = { flex: 1, overscrollBehavior: 'none' } as ViewStyle
// The browser's own snapping runs beside the app's thread, and stops at each page. Not before the slides have their width:
// until then all lie on one spot, and WebKit would hold on to any of them.
const snapping = { scrollSnapType: 'x mandatory' } as ViewStyle
const page = { scrollSnapAlign: 'start', scrollSnapStop: 'always' } as ViewStyle
const content = { flexDirection: 'column' } as const
const row = { flexDirection: 'row', flexGrow: 1, marginBottom: 30, minHeight: 340 } as const
const indicator = { alignSelf: 'center', bottom: 0, position: 'absolute' } as const
const edge = { bottom: 0, pointerEvents: 'none', position: 'absolute', top: 0, width: screenMargin } as const
