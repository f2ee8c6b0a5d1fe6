import type { Track, TrackForm, TrackTypeKey } from '~/commons/types'
import type { EditorNavigationOptions, FormFields, FormScreenProps } from '~/component'
import type { ListedChild } from '~/model/childType'
import type { FamilyUser } from '~/model/familyModel/familyUserz'
import type { RootModel } from '~/model/rootModel/RootModel'
import type { LocalActivityConfig } from '~/model/userModel/localConfigz'
import type { Navigation } from '~/navigation'
import type { AnyEditorParams } from '~/navigation/params'
import { isPresent } from '~/util/maybe'

/** A record while it is being edited: a field that the user has emptied is null. Kinds may add fields that only their screen needs. */
export type EditorForm = { [K in keyof Track]?: Track[K] | null } & {
  /** The begin that was worked out from what was entered. As long as `beginDt` is the same, nobody has set one. */
  supposedBeginDt?: Date | null
}

/** The record that a form stands for. */
export function toTrackForm(form: EditorForm): TrackForm {
  return Object.fromEntries(Object.entries(form).filter(([, value]) => isPresent(value))) as TrackForm
}

export type EditorRouteParams = Readonly<AnyEditorParams>
export interface EditorRoute {
  readonly key?: string
  readonly name?: string
  readonly params: EditorRouteParams
}

/** What an editor's screen is opened with. */
export interface EditorScreenProps {
  readonly navigation: Navigation
  readonly route: EditorRoute
}

export type EditorExtra<Form, Extra> = { readonly initialForm: Form } & Partial<Extra>

/** An open editor's form, and what it knows of the family. */
export interface EditorFormProps<Form extends EditorForm = EditorForm, Extra extends object = object>
  extends FormScreenProps<Form, EditorExtra<Form, Extra>>,
    EditorScreenProps {
  readonly childKey: string
  readonly familyKey: string
  readonly trackKey?: string
  readonly childz: readonly ListedChild[] | null
  readonly familyUserz: readonly FamilyUser[] | null
  readonly localActivityConfig: LocalActivityConfig | null
  readonly onChange_localActivityConfig: (patch: { [name: string]: unknown }) => Promise<unknown>
  readonly rootModel: RootModel | null
}

/** What the component that draws an editor gets. */
export interface EditorProps<Form extends EditorForm = EditorForm, Extra extends object = object>
  extends EditorFormProps<Form, Extra>,
    FormFields<Form> {
  readonly trackTypeKey: TrackTypeKey
  /** The last part of the names under which clicks are counted: "diaper" in "note_diaper". */
  readonly tagBase: string
  /** The header, with the handlers that close and save. */
  readonly navigationOptions: EditorNavigationOptions
  /** Which of the sheet's `pages` is open; null for the form itself. */
  readonly pageKey: string | null
  openPage(pageKey: string | null): void
}

/** What the parts that all editors share take from one, whatever its form holds besides. */
export type AnyEditor = Omit<EditorProps, 'extraData' | 'field'>
