import { RouterOf } from './RouterOf'
import { useSession } from './session'

export { navigationRef } from './container'

/** All screens of the app. */
export const Router = () => <RouterOf session={useSession()} />
