/*
 * Turns a day's segments into layered boxes, each placed by its share of the day. Runs of plain
 * segments are gathered as stripes of a single background image; one with two colours or an error
 * ends the run and gets a box of its own. The boxes keep the order of the segments, so later ones
 * paint over earlier ones.
 */
import type { ReactNode } from 'react'
import { Box } from '~/platform/ui'
import { useUi } from '~/ui/uiConfig'
import { ComboPill } from './ComboPill'
import type { Segment } from './layOutPills'
import { percent } from './night'
import { type Stripe, toStripesImage } from './stripes'

interface Props {
  pillz: readonly Segment[]
  dateDts: number
  nextDateDts: number
}

const FAINT = 0.25

/** Fills its parent, which stands for the day. Plain pills share a box; only one of two colours or with a warning has its own. */
export function DayPills({ pillz, dateDts, nextDateDts }: Props) {
  const { color } = useUi()
  // With midnights 24 hours apart, 06:00 gives 0.25.
  const share = (instant: number) => (instant - dateDts) / (nextDateDts - dateDts)

  const toStripe = ({ begin, end, colorKey, include, hasPrev, hasNext }: Segment): Stripe => {
    // Stripes share one box, whose opacity would fade them all, so the colour itself is thinned
    // instead.
    const shade = (full: string) => (include ? full : `color-mix(in srgb,${full} ${percent(FAINT)},transparent)`)
    const line = shade(color.whiteNight)
    return {
      from: share(begin),
      to: share(end),
      color: shade(color[colorKey]),
      above: hasPrev ? undefined : line,
      below: hasNext ? undefined : line,
    }
  }
  const toPill = (pill: Segment) => (
    <ComboPill
      key={pill.key}
      color={color[pill.colorKey]}
      halfColor={pill.halfColorKey && color[pill.halfColorKey]}
      style={{
        inset: `${percent(share(pill.begin))} 0 ${percent(1 - share(pill.end))}`,
        borderWidth: `${pill.hasPrev ? 0 : 1}px 0 ${pill.hasNext ? 0 : 1}px`,
        borderColor: color.whiteNight,
        opacity: pill.include ? undefined : FAINT,
      }}
    >
      {pill.error && <Box style={{ top: 0, bottom: 0, left: 0, width: 4, backgroundColor: color.redError }} />}
    </ComboPill>
  )

  const boxz: ReactNode[] = []
  let plain: Stripe[] = []
  const closePlain = () => {
    if (plain.length > 0)
      boxz.push(<Box key={boxz.length} style={{ inset: 0, backgroundImage: toStripesImage(plain) }} />)
    plain = []
  }
  for (const pill of pillz) {
    if (pill.halfColorKey || pill.error) {
      // The stripes gathered so far go down first, or they would be painted over this pill.
      closePlain()
      boxz.push(toPill(pill))
    } else plain.push(toStripe(pill))
  }
  // Without this, plain pills after the last special one would be lost.
  closePlain()
  return boxz
}
