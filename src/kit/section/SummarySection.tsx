/*
 * Draws a card as a large header, the coming reminders, and a panel of entries that the user can
 * fold away. Presses go out through `actions`, except that an empty card makes its add button glow
 * and the toggle works on the panel's own state. That state lives in `useOpenPanel`, which starts
 * from the stored choice and reports each change back through `onChangeConfigDetail`. Entries are
 * memoized one by one, so that a new `section` redraws just the rows whose data differs.
 */
import { memo, useRef, useState } from 'react'
import { runAfterInteractions, View } from '~/platform/ui'
import type { DetailRecord, GetImageProps, NextReminder } from '~/track/types'
import { Body } from '~/ui/text'
import { TouchableView } from '~/ui/touchable'
import { useUi } from '~/ui/uiConfig'
import { char } from '~/util/char'
import { isEqual } from '~/util/value'
import { DetailRow, DetailSep } from '../detail'
import { ButtonRow } from './ButtonRow'
import type { CardActions, SectionCardProps } from './card'
import { type PulseRef, SectionFrame } from './SectionFrame'
import { SectionHeader } from './SectionHeader'

interface Props extends SectionCardProps {
  /** Whether the card's entries were open when the user last saw them. */
  configDetail?: unknown
  onChangeConfigDetail: (open: boolean) => void
}

/** A card about the latest activity, what comes next, and what there was since last night. */
export function SummarySection({
  actions,
  configDetail,
  familyKey,
  loading,
  onChangeConfigDetail,
  section,
  tagBase,
  testID,
}: Props) {
  const ui = useUi()
  const pulse = useRef<PulseRef>(null)
  // A card may come without entries or reminders; the defaults let the code below count and map
  // them without checks.
  const { colorKey, empty, getImageProps, itemz = [], lastItem, nextz = [], prevHint, timer } = section
  // A hint at older entries counts as content too, though the toggle itself is drawn only when
  // there are entries.
  const [isOpen, toggle] = useOpenPanel(Boolean(itemz.length || prevHint), configDetail, onChangeConfigDetail)
  const add = () => actions.add()
  // The order matters: an empty card has nothing to open, and a running timer goes the same way as
  // the add button, ahead of the last item. If none of the three applies, the press does nothing.
  const pressHeader = () => {
    if (empty) pulse.current?.startAnimation()
    else if (timer) add()
    else if (lastItem) actions.openItem?.(lastItem)
  }
  // Shared by the two buttons that lead to older entries. They never show together: one needs an
  // empty `itemz`, the other stands at the end of the open panel.
  const older = {
    onPress: () => actions.openTarget?.(section.navPrevLast),
    tagClick: `activity_section_prev_${tagBase}`,
    ui,
  }
  return (
    <SectionFrame
      animatedButtonRef={pulse}
      colorKey={colorKey}
      label={section.label}
      loading={loading}
      onPressAdd={add}
      tagBase={tagBase}
      testID={testID}
      timer={timer}
    >
      <SectionHeader
        colorKey={colorKey}
        empty={empty}
        error={section.error}
        getImageProps={getImageProps}
        last={section.last}
        lastGraph={section.lastGraph}
        lastTotal={section.lastTotal}
        lastTotalLabel={section.lastTotalLabel}
        lastTotalUnit={section.lastTotalUnit}
        loading={loading}
        onPress={pressHeader}
        tagBase={tagBase}
        trailing={section.trailing}
      />
      {!loading &&
        nextz.map((item) => (
          <NextRow item={item} key={item.key} onPress={() => actions.openTarget?.(item.navTarget)} tagBase={tagBase} />
        ))}
      {(itemz.length > 0 || prevHint) && <DetailSep />}
      {itemz.length === 0 && prevHint && <ButtonRow {...older} label="View History" />}
      {itemz.length > 0 && (
        <>
          <ButtonRow
            accessibilityState={{ expanded: isOpen }}
            disabled={loading}
            expandArrow={!isOpen}
            label={`Show${char.nbsp}${isOpen ? 'Less' : 'More'}`}
            onPress={toggle}
            tagClick={`activity_section_more_${tagBase}`}
            testID="toggle"
            textStyle={ui.style.actionText}
          />
          {isOpen && (
            <View>
              {itemz.map((item) => (
                <EntryRow
                  {...{ familyKey, getImageProps, item, tagBase }}
                  key={item.trackKey}
                  openItem={actions.openItem}
                  openPhoto={actions.openPhoto}
                />
              ))}
              {prevHint && <DetailSep />}
              {prevHint && <ButtonRow {...older} label={`Entries before ${prevHint}`} />}
            </View>
          )}
        </>
      )}
    </SectionFrame>
  )
}

/**
 * The two functions are passed as they are and wrapped inside the row. Wrapped by the parent, they
 * would be new at each drawing and the comparison would see a change every time.
 */
interface EntryRowProps extends Pick<CardActions, 'openItem' | 'openPhoto'> {
  familyKey: string | undefined
  /**
   * The card's own icon, handed to the entry as its default.
   */
  getImageProps: GetImageProps | undefined
  item: DetailRecord
  tagBase: string
}

/** The clock makes all entries anew each minute, and changes only that of a running timer. */
const EntryRow = memo(
  ({ familyKey, getImageProps, item, openItem, openPhoto, tagBase }: EntryRowProps) => (
    <>
      <DetailSep />
      <TouchableView
        onPress={() => openItem?.(item)}
        style={{ touchColor: useUi().color.grayLight }}
        tagClick={`activity_section_item_${tagBase}`}
        testID="item"
      >
        <DetailRow
          {...item}
          defaultGetImageProps={getImageProps}
          familyKey={familyKey}
          onPressPhoto={() => openPhoto?.(item.trackKey)}
          tagBase={`activity_section_item_${tagBase}`}
        />
      </TouchableView>
    </>
  ),
  // as for the whole card, without the function that is made anew each time and does the same
  (last, next) => isEqual(comparable(last), comparable(next)),
)
/**
 * Everything but `getNavParams` is compared, including any prop added later. A row that is skipped
 * keeps its old item and with it the old `getNavParams`, so that function must depend on nothing
 * but the data compared here.
 */
const comparable = ({ item: { getNavParams: _, ...item }, ...props }: EntryRowProps) => ({ ...props, item })

/**
 * A reminder without a `navTarget` is still shown, but can't be pressed.
 */
function NextRow({ item, onPress, tagBase }: { item: NextReminder; onPress: () => void; tagBase: string }) {
  const ui = useUi()
  return (
    <>
      <DetailSep />
      <TouchableView
        disabled={!item.navTarget}
        onPress={onPress}
        style={{
          justifyContent: 'center',
          minHeight: 44,
          paddingHorizontal: 16,
          paddingVertical: 8,
          touchColor: ui.color.grayLight,
        }}
        tagClick={`activity_section_next_${tagBase}`}
      >
        <Body>{item.body}</Body>
      </TouchableView>
    </>
  )
}

/** As the user last left it; open for who has never touched it. */
function useOpenPanel(hasContent: boolean, stored: unknown, store: (open: boolean) => void): [boolean, () => void] {
  // Undefined until the first press; from then on it wins over the stored value for as long as the
  // card stays mounted.
  const [own, setOwn] = useState<boolean>()
  // With content and nothing stored this gives true, with a stored false it gives false. Without
  // content the panel counts as closed, and opens by itself when content arrives unless false is
  // stored. A stored value that isn't a boolean counts as no choice.
  const isOpen = own ?? (hasContent && (typeof stored === 'boolean' ? stored : true))
  const toggle = () => {
    // Both lines use the `isOpen` of this drawing: if it is true, the panel closes at once and
    // false is stored later.
    setOwn(!isOpen)
    // Storing waits until running interactions are over, so it doesn't hold up the panel. Without
    // content the choice isn't stored at all.
    if (hasContent) runAfterInteractions(() => store(!isOpen))
  }
  return [isOpen, toggle]
}
