import { image } from '~/static'
import { iconEnum } from './iconEnum'

/** The built-in routines. The key is the name shown and stored; families add names of their own. */
export const Routine = iconEnum({
  Bath: {
    baseIcon: image('routine/routine_bathbase'),
    bgIcon: image('routine/routine_bathbg'),
    outlineIcon: image('routine/routine_bathoutline'),
  },
  'Nail trim': {
    baseIcon: image('routine/routine_nailtrimbase'),
    bgIcon: image('routine/routine_nailtrimbg'),
    outlineIcon: image('routine/routine_nailtrimoutline'),
  },
  'Play time': {
    baseIcon: image('routine/routine_playbase'),
    bgIcon: image('routine/routine_playbg'),
    outlineIcon: image('routine/routine_playoutline'),
  },
  'Story time': {
    baseIcon: image('routine/routine_readbase'),
    bgIcon: image('routine/routine_readbg'),
    outlineIcon: image('routine/routine_readoutline'),
  },
  'Tummy time': {
    baseIcon: image('routine/routine_tummytimebase'),
    bgIcon: image('routine/routine_tummytimebg'),
    outlineIcon: image('routine/routine_tummytimeoutline'),
  },
  'Vitamin/Probiotic': {
    baseIcon: image('routine/routine_vitaminbase'),
    bgIcon: image('routine/routine_vitaminbg'),
    outlineIcon: image('routine/routine_vitaminoutline'),
  },
  'Walk/Outdoor time': {
    baseIcon: image('routine/routine_outdoorbase'),
    bgIcon: image('routine/routine_outdoorbg'),
    outlineIcon: image('routine/routine_outdooroutline'),
  },
})
