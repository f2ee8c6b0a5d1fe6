/**
 * Pictures that leave the app, and what stands beside graphs.
 *
 *     const { offscreen, share } = useShareCard('Kuvi Baby Trend.png', graph && <TrendCard graph={graph} />)
 *
 * Put `offscreen` anywhere in the screen and give `share` to a button; it stays the same function. The card is a
 * `SocialShareFrame` around a `SocialShareCardBody`. It is mounted only for the moment of the picture, 360 × 600 points and
 * always light. Without a card `share` does nothing.
 */
export { GenderPrompt } from './GenderPrompt'
/** @public */
export { Legend } from './Legend'
export { SocialShareCardBody, SocialShareFrame } from './SocialShareFrame'
export { reportShareFailure, useShareCard } from './useShareCard'
