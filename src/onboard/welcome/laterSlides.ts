export { SlideActivity } from './SlideActivity'
export { SlideCaregiver } from './SlideCaregiver'
export { SlideDark } from './SlideDark'
export { SlideSchedule } from './SlideSchedule'
