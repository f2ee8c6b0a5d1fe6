import { useMemo } from 'react'
import { useNow } from '~/platform/ui'
import type { AnyEditor } from '../editor'
import { SearchListMulti } from '../search'
import type { ScreenPageProps } from '../sheet'
import { useTrackSetValuez } from '../toggle'
import { type NameList, pageKeyOf } from './nameLists'
import { namesOf, withNames } from './nameMap'

/** The `pages` of an editor's sheet on which these lists are searched. */
export const namePages = (editor: AnyEditor, ...lists: NameList[]) =>
  Object.fromEntries(
    lists.map((list) => [
      pageKeyOf(list),
      ({ resetRef }: ScreenPageProps) => <NamePage editor={editor} list={list} resetRef={resetRef} />,
    ]),
  )

function NamePage({
  editor,
  list,
  resetRef,
}: { editor: AnyEditor; list: NameList } & Pick<ScreenPageProps, 'resetRef'>) {
  const { familyKey, form, merge, tag, trackTypeKey } = editor
  const { field, isRecent, labelAll, placeholder, renderIcon } = list
  const offered = useTrackSetValuez(`${trackTypeKey}:${field}`, { familyKey, nowDt: useNow() })
  const map = form[field]
  const picked = useMemo(() => namesOf(map), [map])
  const renderItemIcon = useMemo(() => {
    const rows = new Map(offered?.map((row) => [row.key, row]))
    return renderIcon && (({ key }: { key: string }) => renderIcon(key, rows.get(key)))
  }, [offered, renderIcon])
  return (
    <SearchListMulti
      autoCapitalize="words"
      data={offered}
      labelAll={labelAll}
      labelRecent={`Recent ${labelAll}`}
      matchRecent={isRecent}
      onChange={(names) => merge({ [field]: names && withNames<unknown>(map, names) })}
      placeholder={placeholder}
      ref={resetRef}
      renderItemIcon={renderItemIcon}
      tagBase={tag(field)}
      value={picked}
    />
  )
}
