import { layers } from '~/static'
import { iconEnum } from './iconEnum'

/** The built-in routines. The key is the name shown and stored; families add names of their own. */
export const Routine = iconEnum({
  Bath: layers('routine/routine_bath'),
  'Nail trim': layers('routine/routine_nailtrim'),
  'Play time': layers('routine/routine_play'),
  'Story time': layers('routine/routine_read'),
  'Tummy time': layers('routine/routine_tummytime'),
  'Vitamin/Probiotic': layers('routine/routine_vitamin'),
  'Walk/Outdoor time': layers('routine/routine_outdoor'),
})
