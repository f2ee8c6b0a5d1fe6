/*
 * Gives a list of sections a reducer of its own, so that style modes and variables changed here
 * stay apart from those of the screen around it.
 */
import { useReducer } from 'react'
import { ActionRunner, type PageNavigation } from '../action/ActionRunner'
import { uiReducer, untouched } from '../action/uiReducer'
import type { Section } from '../document/types'
import { useOptionalPageStore } from '../store/usePageStore'
import { Sections } from './SectionRenderer'

/** Sections within another screen, with style modes and variables of their own. */
export function SectionsView({ navigation, sections }: { navigation: PageNavigation; sections: readonly Section[] }) {
  const store = useOptionalPageStore()
  const [{ styleMode, varOverrides: vars }, dispatch] = useReducer(uiReducer, untouched)
  // Variables start from the untouched state, as a bare list has no initial ones. The runner gets
  // no way to scroll and no videos.
  const runner = new ActionRunner({ dispatch, navigation, store, vars })
  return <Sections of={sections} scope={{ runner, styleMode, vars }} />
}
