import { HOUR } from '~/util/date'

/** How far before a span of time its queries reach, so that timers begun before it are found. */
export const TIMER_MAX_MILLIS = 48 * HOUR
