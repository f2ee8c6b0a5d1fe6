import { externallyResolveablePromise } from '~/util/async'

/** An app that shows no screen by then, e.g. in a hidden tab, goes on all the same. */
const LONGEST_WAIT_MILLIS = 3000

const painted = externallyResolveablePromise()
setTimeout(() => painted.resolve(), LONGEST_WAIT_MILLIS)

/** For what nobody waits for at a start: until the first screen stands there, it would only hold that up. */
export const afterFirstScreen = (): Promise<void> => painted

/** The first screen is drawn. A frame's callback runs before it is painted. */
export const firstScreenShown = (): void => void requestAnimationFrame(() => setTimeout(() => painted.resolve()))
