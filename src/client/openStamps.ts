/** When the app was opened, in epoch milliseconds; the home screen reports how long its data took since, and clears it. */
export interface OpenStamps {
  /** The app's root first appeared while somebody was signed in. */
  openColdDts?: number
  /** The app last came to the front. */
  openWarmDts?: number
}

export const shared: OpenStamps = {}
export const setShared = (values: OpenStamps): void => void Object.assign(shared, values)
