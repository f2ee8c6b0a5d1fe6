/*
 * Turns a document's sections into controls. Sections gives each sibling a key and an error
 * boundary, SectionRenderer checks its condition and adds an anchor, and renderSection picks the
 * control by type and calls Sections again for the children. The same scope goes down the whole
 * tree, so a variable or style mode changed in one place reaches sections at any depth.
 */
import type { ReactNode } from 'react'
import { RemoteImage, ScrollView, Text } from '~/platform/ui'
import { TouchableView } from '~/ui/touchable'
import type { ActionRunner } from '../action/ActionRunner'
import type { UiState } from '../action/uiReducer'
import { toNumber, toText } from '../document/parse'
import { toKey } from '../document/toKey'
import type { Fields, Section } from '../document/types'
import { matchesVars } from '../document/vars'
import { controlProps, toSource, toStyle } from './controlProps'
import { LeftOutOnError } from './LeftOutOnError'
import { ScrollAnchor } from './ScrollAnchor'
import { SmartVideo } from './SmartVideo'
import { TrackedView } from './TrackedView'

/** What all sections of one page or card are drawn with. */
export interface Scope {
  runner: ActionRunner
  styleMode: UiState['styleMode']
  vars: Fields
}

export function Sections({ of: sections = [], scope }: { of: readonly Section[] | undefined; scope: Scope }) {
  // Keys already used among these siblings; each nested list starts with a set of its own.
  const taken = new Set<string>()
  return sections.map((section, index) => {
    // siblings may share an id, to change their style together
    const own = toKey(section, index)
    // The first section with an id keeps it as its key and a later one gets its position added:
    // two with the id "a" at 0 and 2 become "a" and "a 2".
    const key = taken.has(own) ? `${own} ${index}` : own
    taken.add(key)
    return (
      <LeftOutOnError key={key} of={section}>
        <SectionRenderer scope={scope} section={section} />
      </LeftOutOnError>
    )
  })
}

function SectionRenderer({ scope, section }: { scope: Scope; section: Section }) {
  // A hidden section is not mounted at all, so whatever state its controls held is gone when it
  // shows again.
  if (!matchesVars(section.visibleWhen, scope.vars)) return null
  // Called as a function and not drawn as a component, so that the null of an unknown type is seen
  // here and gets no anchor around it.
  const drawn = renderSection(section, scope)
  return drawn && section.id?.startsWith('#') ? <ScrollAnchor sectionId={section.id}>{drawn}</ScrollAnchor> : drawn
}

function renderSection(section: Section, scope: Scope): ReactNode {
  const { actions, id, props, triggers, type } = section
  // The alternative style is added after the normal one and needs to name only what differs. In
  // any other mode this argument is false, which toStyle filters out.
  const style = toStyle(props.style, mode(section, scope) === 'alt' && props.altStyle)
  const children = props.children && <Sections of={props.children} scope={scope} />
  const run = () => scope.runner.execute(actions)
  switch (type) {
    case 'view':
      return (
        <TrackedView {...controlProps(type, props)} sectionId={id} style={style} triggers={triggers}>
          {children}
        </TrackedView>
      )
    case 'scroll':
      return (
        <ScrollView
          {...controlProps(type, props)}
          contentContainerStyle={toStyle(props.contentContainerStyle)}
          style={style}
        >
          {children}
        </ScrollView>
      )
    case 'touchable':
      return (
        <TouchableView {...controlProps(type, props)} onPress={run} style={style}>
          {children}
        </TouchableView>
      )
    // A text is pressable and announced as a button only if it has actions. A role from the
    // document comes later and replaces that one.
    case 'text':
      return (
        <Text
          {...(actions?.length ? { onPress: run, role: 'button' } : null)}
          {...controlProps(type, props)}
          style={style}
        >
          {toText(props.text) ?? toNumber(props.text)}
          {children}
        </Text>
      )
    case 'image':
      return <RemoteImage {...controlProps(type, props)} source={toSource(props)} style={style} />
    // as an image, in which a drawing's scripts don't run
    case 'svg':
      return (
        <RemoteImage
          {...controlProps(type, props)}
          resizeMode="contain"
          source={toSource(props)}
          style={[toStyle({ height: props.height, width: props.width }), style]}
        />
      )
    case 'video':
      return <SmartVideo {...controlProps(type, props)} id={id} source={toSource(props)} style={style} />
    // An unknown type draws nothing, and its siblings stay.
    default:
      return null
  }
}

function mode({ id, props, styleWhen }: Section, { styleMode, vars }: Scope): string {
  // A matching condition beats any mode that was set. A condition that doesn't match decides
  // nothing and leaves the choice to the next line.
  if (styleWhen && matchesVars(styleWhen, vars)) return 'alt'
  // A mode set for the id beats the initial one, so "default" can switch off an initial "alt".
  // Sections that share an id share the mode.
  return (id ? styleMode.get(id) : undefined) ?? toText(props.initialStyleMode) ?? 'default'
}
