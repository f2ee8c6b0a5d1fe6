/** Pictures that leave the app, and what stands beside graphs. */
export { GenderPrompt, type GenderPromptProps } from './GenderPrompt'
export { Legend, type LegendEntry, type LegendProps } from './Legend'
export { SocialShareCardBody, SocialShareFrame } from './SocialShareFrame'
