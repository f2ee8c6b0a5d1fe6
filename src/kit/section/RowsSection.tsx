/*
 * Draws a card from the section's `itemz`, normally as pressable rows with separators between
 * them, each laid out by SectionDetailRow. A press goes back to the caller through `actions`,
 * except on a row flagged `isEmpty`, which makes the frame's add button glow through a shared ref
 * instead. A single item flagged `empty` takes over the body as a large SectionHeader, and
 * otherwise a blank block of fixed height holds the place while loading. The button to the full
 * history needs both `hasMore` and `nav`, but its place is also kept, without text, during
 * loading.
 */
import { Fragment, useRef } from 'react'
import { View } from '~/platform/ui'
import type { DetailRecord } from '~/track/types'
import { Row } from '~/ui/Row'
import { Body, Caption, Title } from '~/ui/text'
import { TouchableView } from '~/ui/touchable'
import { useUi } from '~/ui/uiConfig'
import { char } from '~/util/char'
import { DetailRowBase, DetailSep, Photo } from '../detail'
import { ButtonRow } from './ButtonRow'
import type { SectionCardProps } from './card'
import { type PulseRef, SectionFrame } from './SectionFrame'
import { SectionHeader } from './SectionHeader'

/** A card with one row a type, each about the type's newest entry. */
export function RowsSection({ actions, familyKey, loading, section, tagBase, testID }: SectionCardProps) {
  const ui = useUi()
  // SectionFrame passes this ref to the hint beside its add button. Neither is drawn while
  // loading, so the ref is null then and the `?.` below makes the call do nothing.
  const pulse = useRef<PulseRef>(null)
  const showHow = () => pulse.current?.startAnimation()
  // `itemz` is optional in the card's props; without the default, a section that has none would
  // break the `length` and `map` below.
  const { itemz = [] } = section
  const [first] = itemz
  // `empty` is a separate flag from the `isEmpty` that rows check. One item with `empty` gives the
  // large header and drops the history button; two items, or one with only `isEmpty`, give
  // ordinary rows.
  const lone = itemz.length === 1 && first?.empty ? first : undefined
  return (
    <SectionFrame
      animatedButtonRef={pulse}
      colorKey={section.colorKey}
      label={section.label}
      loading={loading}
      onPressAdd={() => actions.add()}
      tagBase={tagBase}
      testID={testID}
    >
      {lone ? (
        <SectionHeader
          empty
          getImageProps={lone.getImageProps}
          loading={loading}
          onPress={showHow}
          style={lone.getImageProps && { paddingBottom: 41 }}
          tagBase={tagBase}
          trailing={lone.trailing}
        />
      ) : loading ? (
        <View style={{ height: 132 }} />
      ) : (
        // the button hangs over the first row's amount otherwise
        <View style={{ paddingTop: 8 }}>
          {itemz.map((item, index) => (
            <Fragment key={`${item.trackTypeKey} ${item.fieldKey}`}>
              {index > 0 && <DetailSep />}
              <TouchableView
                onPress={item.isEmpty ? showHow : () => actions.openRow?.(item)}
                style={{ touchColor: item.isEmpty ? 'transparent' : ui.color.grayLight }}
                tagClick={`activity_section_item_${tagBase}`}
                testID="item"
              >
                <SectionDetailRow
                  familyKey={familyKey}
                  item={item}
                  onPressPhoto={() => actions.openPhoto?.(item.trackKey)}
                  tagBase={tagBase}
                />
              </TouchableView>
            </Fragment>
          ))}
        </View>
      )}
      {(loading || (section.hasMore && section.nav)) && !lone && (
        <>
          <DetailSep />
          <ButtonRow
            disabled={loading}
            label={loading ? '' : `Show${char.nbsp}All`}
            onPress={() => actions.openHistory?.()}
            tagClick={`activity_section_more_${tagBase}`}
            testID="more"
            textStyle={ui.style.actionText}
          />
        </>
      )}
    </SectionFrame>
  )
}

interface RowProps {
  item: DetailRecord
  familyKey: string | undefined
  /**
   * Already bound to this item's `trackKey`, so the row needs no access to `actions`.
   */
  onPressPhoto: () => void
  tagBase: string
}

function SectionDetailRow({ familyKey, item, onPressPhoto, tagBase }: RowProps) {
  const { amount, detail, extra, extraNumberOfLines, isEmpty, label, photo } = item
  // Without a label the row sets its own padding, 8 above and 6 below. `minWidth: 0` lets a long
  // title shrink and be cut off rather than push the amount out, and the photo stands below both
  // because it is outside the inner Row.
  return (
    <DetailRowBase
      alignTop
      error={item.error}
      getImageProps={item.getImageProps}
      hideArrow={isEmpty}
      iconStyle={{ height: 48 }}
      style={[{ minHeight: 70 }, !label && { paddingBottom: 6, paddingTop: 8 }]}
    >
      <View style={{ flex: 1, minWidth: 0 }}>
        <Row>
          <View style={{ flex: 1, minWidth: 0, paddingVertical: 6 }}>
            {label && (
              <Title lineHeight={24} numberOfLines={1}>
                {label}
              </Title>
            )}
            {extra && (
              <Caption lineHeight={19} numberOfLines={extraNumberOfLines}>
                {extra}
              </Caption>
            )}
            {detail && <Caption lineHeight={19}>{detail}</Caption>}
          </View>
          {amount && (
            <Body numberOfLines={1} style={{ marginLeft: 8, textAlign: 'right' }}>
              {amount}
            </Body>
          )}
        </Row>
        {photo && (
          <Photo.Fit
            familyKey={familyKey}
            onPress={onPressPhoto}
            photo={photo}
            style={{ alignSelf: 'flex-start', marginBottom: 12, marginTop: 4, maxHeight: 200 }}
            tagClick={`photo_activity_section_item_${tagBase}`}
          />
        )}
      </View>
    </DetailRowBase>
  )
}
