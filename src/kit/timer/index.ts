/** How editors take the time of what lasts. */
export { PumpTimerForm } from './PumpTimerForm'
export { SleepTimerForm } from './SleepTimerForm'
export { isCompleted, isCounting, loadTimerExtra, type TimerExtra, TimerSupport } from './TimerSupport'
export { TotalTimeRow } from './TotalTimeRow'
export { useWakeLock } from './useWakeLock'
