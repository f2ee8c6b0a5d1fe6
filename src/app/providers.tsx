/** The watch and the widgets' avatars are still to come: these hold their places and do nothing. */

const Nothing = () => null

export const WatchSync = (_: { firstAuth: boolean }) => null
export const WatchMetric = Nothing
export const useAvatarAppGroupSync = () => {}
