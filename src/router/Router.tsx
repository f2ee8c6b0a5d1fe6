import { HomeData } from '~/activity/home/useHomeData'
import './features'
import { RouterOf } from './RouterOf'
import { useSession } from './session'

/** All screens of the app. */
export const Router = () => (
  <>
    <HomeData />
    <RouterOf session={useSession()} />
  </>
)
