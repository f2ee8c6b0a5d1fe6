/**
 * One day's records as pills that all stay readable: also those that have no length, follow each other closely,
 * lie inside another or begin just before midnight. Instants are epoch milliseconds.
 */
import type { Track } from '~/commons/types'
import { TrackType } from '~/track/TrackType'
import type { ColorKey } from '~/ui/palette'
import { MINUTE } from '~/util/date'

export interface PillInfo {
  track: Track
  /** Instead of the colour of the record's type. */
  colorKey?: ColorKey
  halfColorKey?: ColorKey
  /** False draws it faint. */
  include?: boolean
  /** Where `include` changes along the record, in order. */
  slicez?: readonly { beginDt: Date; include?: boolean }[]
}

export interface PillDay {
  dateDts: number
  nextDateDts: number
  /** Where a running timer ends: now, or the end of an earlier day. */
  nowOrLastDts: number
  /** When it is judged whether a timer has run too long. */
  nowOrNext2Dts: number
  /** The least that shows of any pill, and the length of a small one. */
  trackMinMinutes?: number
  /** The least length of the others. */
  trackFixedMinutes?: number
}

/** A pill, or one of its slices. Later ones lie over earlier ones. */
export interface Segment {
  key: string
  begin: number
  /** May lie after the end of the day. */
  end: number
  colorKey: ColorKey
  halfColorKey: ColorKey | undefined
  include: boolean
  error: boolean
  /** It touches what is above, and needs no line of its own there. */
  hasPrev: boolean
  hasNext: boolean
}

interface Pill {
  info: PillInfo
  begin: number
  end: number
  minLength: number
  colorKey: ColorKey
  error: boolean
  /** The pills that had ended when this one was placed, in the order in which they were closed. */
  prevRowz: Pill[]
}

/** `infoz` are in the order of their begin. */
export function layOutPills(infoz: readonly PillInfo[], day: PillDay): Segment[] {
  const gap = (day.trackMinMinutes ?? 18) * MINUTE
  const pillz = infoz.flatMap((info) => toPill(info, day, gap) ?? [])
  const open: Pill[] = []
  for (const pill of pillz) place(pill, open, day.dateDts, gap)
  liftAbove(open.reverse(), day.nextDateDts, gap)
  return pillz.flatMap((pill) => toSegments(pill, day.dateDts))
}

function toPill(info: PillInfo, day: PillDay, gap: number): Pill | undefined {
  const { track } = info
  const type = TrackType.byKey[track.trackTypeKey]
  if (!type) return undefined
  const begin = Math.max(track.beginDt.getTime(), day.dateDts)
  const minLength = type.historyTimelineMinSmall ? gap : (day.trackFixedMinutes ?? 27) * MINUTE
  const lasts = type.historyTimelineFixed === false || track.endDt
  const end = lasts
    ? Number(type.getEndDtWithMax?.(track, new Date(day.nowOrLastDts)) ?? track.endDt ?? day.nowOrLastDts)
    : begin
  return {
    info,
    begin,
    end: Math.max(end, begin + minLength),
    minLength,
    colorKey: info.colorKey ?? type.timelineColorKey ?? type.secondColorKey ?? type.colorKey,
    error: Boolean(type.hasError?.(track, new Date(day.nowOrNext2Dts))),
    prevRowz: [],
  }
}

/** Moves a pill down, and lengthens those around it, until `gap` of them shows above and below it. */
function place(pill: Pill, open: Pill[], dayBegin: number, gap: number): void {
  const closeEnded = () => {
    for (let top = open.at(-1); top && top.end <= pill.begin; top = open.at(-1)) {
      pill.prevRowz.push(top)
      open.pop()
    }
  }
  closeEnded()
  const above = open.at(-1)
  if (above) {
    const bothFromYesterday = above.begin === dayBegin && pill.begin === dayBegin
    if (!bothFromYesterday && pill.begin < above.begin + gap) {
      pill.begin = above.begin + gap
      pill.end = Math.max(pill.end, pill.begin + pill.minLength)
    }
    closeEnded()
    for (const around of open) if (around.end > pill.end) around.end = Math.max(around.end, pill.end + gap)
  }
  open.push(pill)
}

/**
 * Moves pills up where the end of the day would hide them: each must show `gap` above `dayEnd`, or above the pill that was moved up
 * before it. Returns the begin of the last one that it moved, else `dayEnd`.
 */
function liftAbove(pillz: readonly Pill[], dayEnd: number, gap: number): number {
  let limit = dayEnd
  for (const pill of pillz) {
    if (pill.begin <= limit - gap) continue
    pill.begin = limit - gap
    limit = liftAbove(pill.prevRowz, pill.begin, gap)
  }
  return limit
}

function toSegments({ info, begin, end, colorKey, error, prevRowz }: Pill, dayBegin: number): Segment[] {
  let current = { begin, include: info.include }
  const parts = [current]
  for (const slice of info.slicez ?? []) {
    const at = slice.beginDt.getTime()
    if (at >= end) break
    if (at > current.begin) {
      current = { begin: at, include: slice.include }
      parts.push(current)
    } else current.include = slice.include
  }
  return parts.map((part, at) => ({
    key: `${info.track.key}_${at}`,
    begin: part.begin,
    end: parts[at + 1]?.begin ?? end,
    colorKey,
    halfColorKey: info.halfColorKey,
    include: part.include !== false,
    error,
    hasPrev: at > 0 || begin === dayBegin || begin === prevRowz.at(-1)?.end,
    hasNext: at < parts.length - 1,
  }))
}
