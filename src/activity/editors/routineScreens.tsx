import { DatetimeEditor, NavigateEditingField } from '~/component'
import { NoteEditor } from '~/kit/detail'
import {
  blankForm,
  type EditorForm,
  type EditorProps,
  EditorSheet,
  EditorSupport,
  withEditorScreen,
} from '~/kit/editor'
import { SearchList } from '~/kit/search'
import type { ScreenPageProps } from '~/kit/sheet'
import { useTrackSetValuez, wasUsed } from '~/kit/toggle'
import { TrackType } from '~/track'
import { ListIcon } from './ListIcon'

class RoutineSupport extends EditorSupport {
  override createEmptyForm(): EditorForm {
    return blankForm({ routineName: null })
  }
}

export const RoutineScreen = withEditorScreen(Routine, 'ROUTINE', new RoutineSupport())
export const ParentRoutineScreen = withEditorScreen(Routine, 'PARENT_ROUTINE', new RoutineSupport())

function Routine(editor: EditorProps) {
  const { field, form, openPage, tag, trackTypeKey } = editor
  return (
    <EditorSheet
      editor={editor}
      hideCreator={trackTypeKey === 'PARENT_ROUTINE'}
      pages={{ routinez: (page) => <Routines {...page} editor={editor} /> }}
    >
      <DatetimeEditor {...field('beginDt')} label="Time" />
      <NavigateEditingField
        label="Routine"
        onPress={() => openPage('routinez')}
        tagClickEdit={tag('routineName')}
        testID="routineName"
        value={form.routineName}
      />
      <NoteEditor {...field('note')} label="Notes" />
    </EditorSheet>
  )
}

function Routines({ editor, onDone, resetRef }: ScreenPageProps & { editor: EditorProps }) {
  const { familyKey, form, merge, tag, trackTypeKey } = editor
  return (
    <SearchList
      autoCapitalize="words"
      data={useTrackSetValuez(`${trackTypeKey}:routinez`, { familyKey })}
      labelAll="Routines"
      labelRecent="Recent Routines"
      matchRecent={wasUsed}
      onChange={(routineName) => merge({ routineName })}
      onDone={onDone}
      placeholder="Add Routine"
      ref={resetRef}
      renderItemIcon={trackTypeKey === 'ROUTINE' ? renderIcon : undefined}
      tagBase={tag('routineName')}
      value={form.routineName}
    />
  )
}

const renderIcon = ({ key: routineName }: { key: string }) => (
  <ListIcon
    getImageProps={(ui) => TrackType.byKey.ROUTINE.getImageProps_track({ trackTypeKey: 'ROUTINE', routineName }, ui)}
  />
)
