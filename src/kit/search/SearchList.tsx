/*
 * Lets the user pick names from a sectioned list or type new ones; the single choice is a thin
 * wrapper around the multiple one. The parent owns the selection, while the query, the focus and
 * the names added so far are state in here. Typing or focusing swaps the sections for one list of
 * matches, and a press or Enter sends the next selection to onChange and ends the search. A new
 * name shows up among the added ones once the parent passes it back in value.
 */
import { type ReactNode, type Ref, useCallback, useImperativeHandle, useMemo, useRef, useState } from 'react'
import { tagClick } from '~/client/tag'
import { SectionListHeader } from '~/component'
import { SafeAreaSectionList, type SectionListRef, type TextInputRef, View, type ViewProps } from '~/platform/ui'
import { IavButton } from '~/ui/keyboardIav'
import type { Style } from '~/ui/style'
import { normName } from '~/util/text'
import { SearchInput, type SearchInputSettings } from './SearchInput'
import { SearchListAddItem, SearchListItem } from './SearchListItem'
import {
  addSelected,
  nameTyped,
  newNames,
  type SearchItem,
  type SearchRow,
  type SearchSection,
  toSearchSection,
  toSearchSections,
} from './sections'

export interface SearchListRef {
  /** Back to how the list opens: for when it is out of sight. */
  reset(): void
}
interface BaseProps<Item extends SearchItem> extends SearchInputSettings, Omit<ViewProps, 'children' | 'style'> {
  /** In the order of display. */
  data?: readonly Item[] | null
  /** Puts an item into the section of recent ones. */
  matchRecent?: (item: Item) => unknown
  labelNew?: string
  labelRecent?: string
  labelAll?: string
  placeholder?: string
  /** The last part of the names under which clicks are counted, e.g. "foodName_feedSolid". */
  tagBase?: string
  /**
   * Called for existing names with the name as key and whether it is selected; the row that offers
   * to add a name has no icon.
   */
  renderItemIcon?: (item: { key: string; value: boolean }) => ReactNode
  style?: Style
  ref?: Ref<SearchListRef>
}
export interface SearchListMultiProps<Item extends SearchItem = SearchItem> extends BaseProps<Item> {
  /** In the order of selection. */
  value?: readonly string[] | null
  /**
   * Gets null, not an empty array, when the last name is deselected.
   */
  onChange?: (value: string[] | null) => void
}
export interface SearchListProps<Item extends SearchItem = SearchItem> extends BaseProps<Item> {
  value?: string | null
  onChange?: (value: string | null) => void
  /** A name was picked, not taken away. */
  onDone?: () => void
}

/** One name to pick or to type. */
export function SearchList<Item extends SearchItem = SearchItem>({
  onChange,
  onDone,
  value,
  ...list
}: SearchListProps<Item>) {
  // Keeps one array for as long as the value is the same, since a new one on every draw would make
  // the list's extraData look changed.
  const selected = useMemo(() => (value ? [value] : null), [value])
  // With Pear chosen, pressing Kale sends Pear and Kale, and Kale is kept. Pressing Pear again
  // sends null, so onDone isn't called.
  const handleChange = (names: string[] | null) => {
    // the one picked last; Enter also names the one that was there
    const picked = names?.at(-1) ?? null
    onChange?.(picked)
    if (picked !== null) onDone?.()
  }
  return <SearchListMulti {...list} onChange={handleChange} value={selected} />
}

/** Any number of names to pick or to type. */
export function SearchListMulti<Item extends SearchItem = SearchItem>({
  autoCapitalize,
  autoCompleteType,
  autoCorrect,
  data,
  labelAll = 'All',
  labelNew = 'Just Added',
  labelRecent = 'Recent',
  matchRecent,
  onChange,
  placeholder = 'Add',
  ref,
  renderItemIcon,
  spellCheck,
  style,
  tagBase,
  textContentType,
  value,
  ...outer
}: SearchListMultiProps<Item>) {
  // The fallbacks are module constants: a fresh array on each draw would defeat the memo of the
  // sections.
  const items = data ?? (noItems as readonly Item[])
  const selected = value ?? noNames
  const [isFocused, setFocused] = useState(false)
  const [query, setQuery] = useState<string | null>(null)
  // without the keyboard, too: above the whole list, the text would look like a name that was added
  const isSearching = isFocused || normName(query) !== ''
  const [added, setAdded] = useState<readonly string[]>(noNames)
  // While data is null, every selected name counts as new. That does no harm later, because the
  // sections leave out added names that are among the items.
  const withSelected = addSelected(added, selected, items)
  // Setting state while drawing makes React draw again at once. It ends because addSelected
  // returns the same array when there is nothing to add; a copy would loop forever.
  if (withSelected !== added) setAdded(withSelected)

  const input = useRef<TextInputRef>(null)
  const list = useRef<SectionListRef<SearchRow, SearchSection>>(null)
  const scrollToTop = () =>
    (list.current?.getScrollResponder() as Scrollable | undefined)?.scrollTo({ animated: false, y: 0 })
  // Waits for the next frame, as the state set in the same handler isn't drawn yet.
  const scrollSoon = () => requestAnimationFrame(scrollToTop)
  // Both steps are needed: a text or the focus alone keeps the search open. The blur clears
  // isFocused through onBlur.
  const endSearch = () => {
    setQuery(null)
    input.current?.blur()
  }

  // Has no dependency list, so reset works with the selection and items of the latest draw.
  useImperativeHandle(ref, () => ({
    reset() {
      endSearch()
      // Drops new names that were deselected in the meantime, which otherwise stay on display.
      setAdded(newNames(selected, items))
      scrollToTop()
    },
  }))

  const sections = useMemo(
    () =>
      isSearching
        ? [toSearchSection(items, added, query)]
        : toSearchSections(items, added, matchRecent, { labelAll, labelNew, labelRecent }),
    [added, isSearching, items, labelAll, labelNew, labelRecent, matchRecent, query],
  )

  const press = ({ isNew, name }: Pick<SearchRow, 'isNew' | 'name'>) => {
    const isSelected = selected.includes(name)
    if (tagBase) tagClick(`${isNew ? 'add' : isSelected ? 'deselectItem' : 'selectItem'}_${tagBase}`)
    // A new pick goes to the end, where SearchList looks for it; taking one away keeps the order
    // of the others.
    const next = isSelected ? selected.filter((other) => other !== name) : [...selected, name]
    onChange?.(next.length ? next : null)
    endSearch()
    // New names stand in the first section, which may be out of sight.
    if (isNew) scrollSoon()
  }
  const submit = () => {
    // Added names come first, so they win when two names differ just in capitals and neither is
    // typed exactly.
    const names = [...added, ...items.map(({ key }) => key)]
    const name = nameTyped(query, selected, names)
    // Enter on a blank text closes the search and leaves the selection alone.
    if (!name) return endSearch()
    // Typing banana where Banana exists selects the existing name and counts as selectItem, not
    // add.
    if (!selected.includes(name)) return press({ isNew: !names.includes(name), name })
    // a press would take it back
    onChange?.([...selected])
    endSearch()
  }
  // the same function for every draw, so that only the rows that changed are drawn again
  const latestPress = useRef(press)
  latestPress.current = press
  // With its empty dependency list, the callback would keep the first draw's selection if it
  // called press directly.
  const handlePress = useCallback((row: SearchRow) => latestPress.current(row), [])

  // Whether a row is selected comes from the selection and not from the row, so the sections
  // needn't be built again after a press.
  const renderItem = ({ item: row }: { item: SearchRow }) =>
    row.isNew ? (
      <SearchListAddItem onPress={handlePress} row={row} />
    ) : (
      <SearchListItem onPress={handlePress} renderIcon={renderItemIcon} row={row} value={selected.includes(row.name)} />
    )

  return (
    <View {...outer} style={[fill, style]}>
      <View style={head}>
        <SearchInput
          autoCapitalize={autoCapitalize}
          autoCompleteType={autoCompleteType}
          autoCorrect={autoCorrect}
          onBlur={() => setFocused(false)}
          onChange={(text) => {
            setQuery(text)
            // Brings the offer to add the text and the first matches into view; clearing the text
            // doesn't scroll.
            if (text !== null) scrollSoon()
          }}
          onFocus={() => {
            setFocused(true)
            scrollToTop()
          }}
          onSubmitEditing={submit}
          placeholder={placeholder}
          ref={input}
          spellCheck={spellCheck}
          testID="search"
          textContentType={textContentType}
          value={query}
        />
        {isSearching && (
          <IavButton
            label="Cancel"
            onPress={endSearch}
            tagClick={tagBase && `clearSearch_${tagBase}`}
            testID="cancelSearch"
          />
        )}
      </View>
      <SafeAreaSectionList.KeyboardAvoiding
        extraData={selected}
        initialNumToRender={14}
        keyExtractor={({ rowKey }) => rowKey}
        keyboardDismissMode="none"
        keyboardShouldPersistTaps="always"
        ref={list}
        renderItem={renderItem}
        renderSectionHeader={({ section }) => (section.label ? <SectionListHeader label={section.label} /> : null)}
        safeAreaInset={notTop}
        sections={sections}
        stickySectionHeadersEnabled
        style={fill}
      />
    </View>
  )
}

/**
 * The one method used of the scroll responder, which is cast to this.
 */
interface Scrollable {
  scrollTo(options: { animated: boolean; y: number }): void
}

const noItems: readonly SearchItem[] = []
const noNames: readonly string[] = []
const notTop = { top: 'skip' } as const
/**
 * The zero minimum height lets the list shrink to the room it has and scroll inside it.
 */
const fill = { flex: 1, minHeight: 0 } as const
const head = { alignItems: 'center', flexDirection: 'row', gap: 8, paddingHorizontal: 16, paddingVertical: 12 } as const
