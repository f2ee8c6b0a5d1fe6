import { type ComponentType, type FunctionComponent, useEffect, useState } from 'react'
import type { TrackTypeKey } from '~/commons/types'
import type { NavigationOptions } from '~/component'
import {
  type EditorNavigationOptions,
  type EditorNavOptsProps,
  FormStatus,
  useFormFields,
  withEditorNavOpts,
  withFormScreen,
} from '~/component'
import { readForms } from '~/component/form/readForms'
import { useChildz, useFamilyKeyz, useFamilyUserz, useLocalActivityConfig, useRootModel } from '~/component/model'
import type { FamilyModel } from '~/model/familyModel/FamilyModel'
import { useNow } from '~/platform/ui'
import { useUi } from '~/ui/uiConfig'
import { isValidKey } from '~/util/dbKey'
import { camelCase } from '~/util/text'
import { useScreenPager } from '../sheet/useScreenPager'
import type { EditorSupport } from './EditorSupport'
import { editorOptions } from './editorOptions'
import { LinkedEntry } from './LinkedEntry'
import { marksOf } from './persistParams'
import { createTrackFormSupportClass, type TrackFormSupportProps } from './TrackFormSupport'
import type { EditorExtra, EditorForm, EditorFormProps, EditorProps, EditorRoute, EditorScreenProps } from './types'

export type EditorScreen = FunctionComponent<EditorScreenProps> & {
  readonly navigationOptions: (props: EditorNavOptsProps) => NavigationOptions
}

/**
 * The editor of one kind of record: `Screen` draws the rows, `support` says what is particular to the kind. The header has
 * the kind's name and colour, and the clicks end in its key, unless `options` say otherwise.
 */
export function withEditorScreen<Form extends EditorForm, Extra extends object>(
  Screen: ComponentType<EditorProps<Form, Extra>>,
  trackTypeKey: TrackTypeKey,
  support: EditorSupport<Form, Extra>,
  options?: EditorNavigationOptions,
): EditorScreen {
  const Support = createTrackFormSupportClass(trackTypeKey, support)
  const tagBase = options?.tagBase ?? camelCase(trackTypeKey)
  const navigationOptions = withEditorNavOpts({
    navigationOptions: editorOptions(trackTypeKey, { ...options, tagBase }),
  })

  function Drawn(props: EditorFormProps<Form, Extra>) {
    const fields = useFormFields(props, { tagBase })
    const pager = useScreenPager()
    const isRead = !props.formStatus.is(FormStatus.LOADING)
    const { key } = props.route
    useEffect(() => (isRead && key ? readForms.add(key) : undefined), [isRead, key])
    // the header's colours are the theme's
    useUi()
    // "Today" beside a time is "Yesterday" once midnight has passed
    useNow()
    if (useIsAboutToLoad(props)) return null
    return (
      <Screen
        {...props}
        {...fields}
        navigationOptions={navigationOptions(props)}
        openPage={pager.onChangeScreenPagerKey}
        pageKey={pager.screenPagerKey}
        tagBase={tagBase}
        trackTypeKey={trackTypeKey}
      />
    )
  }
  const EntryForm = withFormScreen<Form, EditorExtra<Form, Extra>, EditorFormProps<Form, Extra>>(
    Drawn,
    (props) => new Support(props as TrackFormSupportProps),
  ) as ComponentType<object>

  function Editor({ navigation, route }: EditorScreenProps) {
    const { childKey, familyKey, trackKey } = route.params
    const { childz } = useChildz()
    const { localActivityConfig, onChange_localActivityConfig, rootModel } = useLocalActivityConfig()
    const { familyUserz } = useFamilyUserz({ familyKey })
    const given = {
      childKey,
      childz,
      familyKey,
      familyUserz,
      localActivityConfig,
      navigation,
      onChange_localActivityConfig,
      rootModel,
      route,
    }
    return <EntryForm {...given} {...(trackKey && { trackKey })} />
  }

  function EditorOfFamily(props: EditorScreenProps) {
    const { childKey, familyKey, form, track, trackKey } = props.route.params
    const [linkedKey] = useState(() => (form || track ? null : trackKey))
    const family = useRootModel()?.user().family(familyKey)
    if (!useIsOpen(props)) return null
    if (!linkedKey) return <Editor {...props} />
    return (
      <LinkedEntry
        entry={{ childKey, trackKey: linkedKey }}
        family={family}
        navigation={props.navigation}
        navigationOptions={navigationOptions(props)}
      >
        <Editor {...props} />
      </LinkedEntry>
    )
  }
  return Object.assign(EditorOfFamily, {
    navigationOptions: navigationOptions as EditorScreen['navigationOptions'],
    displayName: Screen.displayName ?? Screen.name,
  })
}

/**
 * Most forms are there sooner than an empty one could be drawn. An entry that only the database knows is waited for longer: its
 * running timer would look like one to be started, and the press that should stop it would begin it anew.
 */
function useIsAboutToLoad({ formStatus, route }: Pick<EditorFormProps, 'formStatus' | 'route'>): boolean {
  const isLoading = formStatus.is(FormStatus.LOADING)
  const [patience] = useState(() => {
    const { form, track, trackKey } = route.params
    return !track && (trackKey || form) ? ENTRY_MILLIS : LOADING_MILLIS
  })
  const [isLate, setLate] = useState(false)
  useEffect(() => {
    if (!isLoading) return
    const timer = setTimeout(() => setLate(true), patience)
    return () => clearTimeout(timer)
  }, [isLoading, patience])
  return isLoading && !isLate
}
const LOADING_MILLIS = 50
const ENTRY_MILLIS = 3000

/** Whether the editor makes a new entry. */
export const isCreate = ({ route }: { route: EditorRoute }): boolean => !route.params.trackKey

/**
 * An editor may come back after a restart, or by a link, for a family that the user has left. It then closes by itself: without
 * the family's data it could only fail.
 */
function useIsOpen({ navigation, route }: EditorScreenProps): boolean {
  const { childKey, familyKey } = route.params
  const rootModel = useRootModel()
  const { familyKeyz } = useFamilyKeyz()
  const [, redraw] = useState(0)
  const isValid = isValidKey(familyKey) && isValidKey(childKey)
  const family = isValid ? rootModel?.user().family(familyKey) : undefined
  const isStored = useIsStored(route, family)
  const isOpen = family !== undefined && isStored === false
  // an editor that is open stays so, and asks before it is left
  const [wasOpen, setWasOpen] = useState(isOpen)
  if (isOpen && !wasOpen) setWasOpen(true)
  const isGone = !wasOpen && (!isValid || isStored || (familyKeyz !== null && !familyKeyz.includes(familyKey)))

  useEffect(() => {
    if (isGone) navigation.goBack()
    else if (!wasOpen && rootModel)
      void rootModel
        .user()
        .awaitFamily(familyKey)
        .then(
          () => redraw((count) => count + 1),
          () => undefined,
        )
  }, [familyKey, isGone, navigation, rootModel, wasOpen])
  return wasOpen
}

/**
 * The app may have been ended after a new entry was saved and before its editor had closed. Nothing is left to do then, and
 * discarding the form would delete the entry. Nothing while that isn't known.
 */
function useIsStored({ params }: EditorRoute, family: FamilyModel | undefined): boolean | undefined {
  const [newKey] = useState(() => {
    const { newKey } = marksOf(params)
    // one that its timer has stored goes on being edited
    return newKey === params.trackKey ? null : newKey
  })
  const [isStored, setStored] = useState(newKey ? undefined : false)
  const { childKey } = params
  useEffect(() => {
    if (!newKey || !family) return
    void family
      .child(childKey)
      .track(newKey)
      .get()
      .then(
        (track) => setStored(track !== null),
        () => setStored(false),
      )
  }, [childKey, family, newKey])
  return isStored
}
