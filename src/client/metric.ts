import { platform } from '~/platform'
import { now } from '~/util/clock'
import { dlog } from './log'

export type MetricAttributes = Readonly<Record<string, unknown>>
type MaybeText = string | null | undefined

/** Something that wants to know how the app is used. */
export interface Metric {
  tagClick(target: string): void
  tagEvent(event: string, attributes?: MetricAttributes): void
  tagScreen(screen: MaybeText): void
  tagUser(user: MaybeText): void
}
export interface MetricEvent extends MetricAttributes {
  readonly at: unknown
  readonly event: string
  readonly screen?: string
  readonly user?: string
}

let eventz: MetricEvent[] = []
let currentScreen: MaybeText
let currentUser: MaybeText

/** The last 2000 events, oldest first, for the developer page "Analytics". */
export const getLog = (): MetricEvent[] => [...eventz]
export const clearLog = (): void => {
  eventz = []
}

export const DebugMetric: Metric = {
  tagClick: (target) => DebugMetric.tagEvent('click', { target }),
  tagEvent(event, attributes) {
    // the real event, screen and user win over attributes of these names
    eventz.push({
      at: now().getTime(),
      ...attributes,
      event,
      ...(currentScreen ? { screen: currentScreen } : undefined),
      ...(currentUser ? { user: currentUser } : undefined),
    })
    if (eventz.length > 2000) eventz.splice(0, eventz.length - 2000)
  },
  tagScreen(screen) {
    currentScreen = screen
    DebugMetric.tagEvent('screen')
  },
  tagUser(user) {
    currentUser = user
  },
}

const diagnostics = dlog('client/metric')
const diagnosticMetric: Metric = {
  tagClick: (target) => diagnostics('click', target),
  tagEvent: (event, attributes) => (attributes ? diagnostics(event, attributes) : diagnostics(event)),
  tagScreen: (screen) => diagnostics('screen', screen),
  tagUser: (user) => diagnostics('user', user),
}

/** Tells a crash report what was done before; names only, since attributes may hold what people typed. */
const breadcrumbMetric: Metric = {
  tagClick: (target) => platform.sinks.crash.log(`click ${target}`),
  tagEvent: (event) => platform.sinks.crash.log(`event ${event}`),
  tagScreen: (screen) => platform.sinks.crash.log(`screen ${screen ?? ''}`),
  tagUser: () => {},
}

const analyticsMetric: Metric = {
  tagClick: (target) => platform.sinks.analytics.click(target),
  tagEvent: (event, attributes) => platform.sinks.analytics.event(event, attributes),
  tagScreen: (screen) => platform.sinks.analytics.screen(screen ?? ''),
  tagUser: (user) => platform.sinks.analytics.user(user ?? null),
}

/** Shows clicks and events between the frames of a performance recording; nothing is kept in memory. */
const timelineMetric: Metric = {
  tagClick: (target) => mark(`click ${target}`),
  tagEvent: (event) => mark(event),
  tagScreen: (screen) => mark(`screen ${screen ?? ''}`),
  tagUser: () => {},
}
function mark(name: string) {
  performance.mark(name)
  performance.clearMarks(name)
}

type Operation = keyof Metric

/** Passes every call on to each target in turn. A failing target ends the walk, and the caller gets the failure. */
export class MetricFanOut implements Metric {
  constructor(readonly targetz: readonly Metric[]) {}

  tagClick = (target: string) => this.forTargetz('tagClick', target)
  tagEvent = (event: string, attributes?: MetricAttributes) => this.forTargetz('tagEvent', event, attributes)
  tagScreen = (screen: MaybeText) => this.forTargetz('tagScreen', screen)
  tagUser = (user: MaybeText) => this.forTargetz('tagUser', user)

  forTargetz<K extends Operation>(operation: K, ...args: Parameters<Metric[K]>): void {
    for (const target of this.targetz) (target[operation] as (...args: Parameters<Metric[K]>) => void)(...args)
  }
}

export const AllMetric = new MetricFanOut([
  diagnosticMetric,
  DebugMetric,
  breadcrumbMetric,
  analyticsMetric,
  timelineMetric,
])
