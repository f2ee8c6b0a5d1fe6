import type { MetricEvent } from '~/client/metric'
import { omit } from '~/util/value'

export interface MetricSection {
  key: string
  screen: string
  data: MetricEvent[]
}

/** One section for each stay on a screen. An event without a screen joins the section before it. */
export function toMetricSections(eventz: readonly MetricEvent[]): MetricSection[] {
  const sections: MetricSection[] = []
  for (const event of eventz) {
    const last = sections.at(-1)
    if (last && (!event.screen || event.screen === last.screen)) last.data.push(event)
    else sections.push({ key: String(sections.length), screen: event.screen ?? 'none', data: [event] })
  }
  return sections
}

/** What was clicked or shown. */
export const subjectOf = ({ event, target }: MetricEvent, screen: string): string =>
  event === 'click' ? String(target) : event === 'screen' ? screen : ''

export const furtherAttributes = (event: MetricEvent): object =>
  omit(event, ['at', 'event', 'screen', 'target', 'user'])
