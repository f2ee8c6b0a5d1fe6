/** How editors take the time of what lasts. */
export { PumpTimerForm, type PumpTimerFormProps } from './PumpTimerForm'
export { SleepTimerForm, type SleepTimerFormProps } from './SleepTimerForm'
