import { EditorShortcutItems, Rows, ScreenEditor, type ScreenSheetProps } from '../sheet'
import { EditorFooter, type EditorFooterProps } from './EditorFooter'

interface EditorSheetProps extends EditorFooterProps, Omit<ScreenSheetProps, 'screenPages'> {
  /** What `editor.openPage` slides in over the form, e.g. a list to search. */
  pages?: ScreenSheetProps['screenPages']
  /** The entry's timer runs, which its shortcut shows. */
  timer?: boolean
  hideShortcut?: boolean
}

/** All of an editor but its rows, which are the children: header, lines, footer, and the shortcut that leads back to it. */
export function EditorSheet({
  children,
  editor,
  hideCreator,
  hidePhoto,
  hideShortcut,
  pages,
  timer,
  ...sheet
}: EditorSheetProps) {
  const { childKey, childz, familyKey, trackKey, trackTypeKey } = editor
  return (
    <ScreenEditor
      formError={editor.errors}
      navigation={editor.navigation}
      navigationOptions={editor.navigationOptions}
      onChangeScreenPagerKey={editor.openPage}
      onReset={editor.closeField}
      screenPagerKey={editor.pageKey}
      screenPages={pages}
      {...sheet}
    >
      {!hideShortcut && <EditorShortcutItems {...{ childKey, childz, familyKey, timer, trackKey, trackTypeKey }} />}
      <Rows>{children}</Rows>
      <EditorFooter editor={editor} hideCreator={hideCreator} hidePhoto={hidePhoto} />
    </ScreenEditor>
  )
}
