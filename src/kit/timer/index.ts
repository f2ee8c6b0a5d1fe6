/** How editors take the time of what lasts. */
export { PumpTimerForm, type PumpTimerFormProps } from './PumpTimerForm'
export { SleepTimerForm, type SleepTimerFormProps } from './SleepTimerForm'
export { isCompleted, isCounting, isRunning, loadTimerExtra, type TimerExtra, TimerSupport } from './TimerSupport'
export { TotalTimeRow } from './TotalTimeRow'
export { useWakeLock } from './useWakeLock'
