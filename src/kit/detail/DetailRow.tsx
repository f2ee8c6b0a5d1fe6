/*
 * Draws a recorded activity as a row with icon, texts, graph, details, note and photo, leaving out
 * what the record lacks. `DetailRow` sends combined feeds to `DetailRowComboFeed`, which splits
 * the record into two sets of props and draws `DetailRowGeneralTrack` twice; other records go
 * there directly. The frame, with icon, caret and error strip, comes from `DetailRowBase`.
 */
import { memo } from 'react'
import { Text, View } from '~/platform/ui'
import { TrackType } from '~/track/TrackType'
import type { DetailItem, DetailRecord, GetImageProps } from '~/track/types'
import type { Style } from '~/ui/style'
import { Body, Caption } from '~/ui/text'
import { useUi } from '~/ui/uiConfig'
import { isPresent } from '~/util/maybe'
import { DetailRowBase, type DetailRowBaseProps } from './DetailRowBase'
import { LabeledGraph } from './LabeledGraph'
import { NoteIndicator } from './Note'
import { Photo } from './Photo'

export interface DetailRowProps
  extends DetailRecord,
    Pick<DetailRowBaseProps, 'alignTop' | 'hideArrow' | 'iconStyle' | 'style'> {
  /** Whose photo store holds the photo. */
  familyKey?: string | null
  /**
   * Keep this and the style props stable between renders: `memo` compares props by identity, so a
   * new function or object redraws the row.
   */
  onPressPhoto?: () => void
  /**
   * Names the photo for click tracking: "day" gives `photo_day`.
   */
  tagBase?: string
  /**
   * Applies to the texts of `detailItemz` as well as to the note.
   */
  noteStyle?: Style
  /** For a combined feed whose record brings no icon. */
  defaultGetImageProps?: GetImageProps
}

/** One recorded activity, wherever records are listed. */
export const DetailRow = memo(function DetailRow(props: DetailRowProps) {
  return props.trackTypeKey === 'FEED.COMBO' ? <DetailRowComboFeed {...props} /> : <DetailRowGeneralTrack {...props} />
})

/**
 * Rows align at the top unless told otherwise, because details, a note or a photo can make them
 * much taller than the icon.
 */
export function DetailRowGeneralTrack({ alignTop = true, noteStyle, onPressPhoto, tagBase, ...row }: DetailRowProps) {
  const ui = useUi()
  const { amount, colorKey, detail, detailItemz, error, familyKey, graph, label, note, noteNumberOfLines, photo } = row
  // Also decides the space above the note: 8 below a graph or a list of details, 2 directly below
  // the label.
  const hasGraph = isPresent(graph)
  return (
    <DetailRowBase
      alignTop={alignTop}
      error={error}
      getImageProps={row.getImageProps}
      hideArrow={row.hideArrow}
      iconLabel={label === row.itemTypeLabel ? undefined : row.itemTypeLabel}
      iconStyle={row.iconStyle}
      style={row.style}
    >
      <View style={column}>
        {(label || detail) && (
          <View style={line}>
            <Body style={{ flexShrink: 1 }}>{label}</Body>
            {detail ? <Body style={{ flexShrink: 1 }}>{detail}</Body> : null}
          </View>
        )}
        {hasGraph && <LabeledGraph color={colorKey && ui.color[colorKey]} error={error} label={amount} value={graph} />}
        {detailItemz && <DetailRowList itemz={detailItemz} style={{ marginTop: 6 }} textStyle={noteStyle} />}
        {note ? (
          <Caption
            numberOfLines={noteNumberOfLines || undefined}
            style={[{ marginTop: hasGraph || detailItemz ? 8 : 2 }, noteStyle]}
          >
            {note}
          </Caption>
        ) : null}
        {photo && (
          <Photo.Fit
            familyKey={familyKey}
            onPress={onPressPhoto}
            photo={photo}
            style={photoStyle}
            tagClick={tagBase && `photo_${tagBase}`}
          />
        )}
      </View>
      {row.noteHint && <NoteIndicator />}
    </DetailRowBase>
  )
}

/**
 * Read once when the module loads, so `TrackType.byKey` must already hold both types by then.
 */
const { 'FEED.BOTTLE': bottle, 'FEED.BREAST': breast } = TrackType.byKey

/** Breast and bottle of one meal, one below the other. */
export function DetailRowComboFeed({
  defaultGetImageProps,
  getImageProps = defaultGetImageProps,
  ...row
}: DetailRowProps) {
  // The default replaces only an undefined `getImageProps`; null stays null, and then nothing is
  // drawn.
  if (!getImageProps) return null
  // Takes out what concerns the whole meal, so that detail, items, note and photo appear once,
  // below the bottle. The note's corner mark and the caret stay with the upper row, as the lower
  // one switches both off.
  const { bottleAmount, bottleGraph, detail: _, detailItemz: __, note: ___, photo: ____, ...first } = row
  return (
    <View>
      <DetailRowGeneralTrack
        {...first}
        getImageProps={(ui, options) => getImageProps(ui, options, breast.icons)}
        itemTypeLabel={breast.label}
      />
      <DetailRowGeneralTrack
        {...row}
        amount={bottleAmount}
        getImageProps={(ui, options) => getImageProps(ui, options, bottle.icons)}
        graph={bottleGraph}
        hideArrow
        itemTypeLabel={bottle.label}
        noteHint={false}
      />
    </View>
  )
}

interface DetailRowListProps {
  itemz: readonly DetailItem[]
  style?: Style
  textStyle?: Style
}

/** What belongs to a record, e.g. its medicines with their doses. */
export function DetailRowList({ itemz, style, textStyle }: DetailRowListProps) {
  const ui = useUi()
  return (
    <View style={[{ gap: 6 }, style]}>
      {itemz.map(({ body, label }, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the same item may stand there twice
        <Caption key={index} style={textStyle}>
          <Text style={ui.style.sansSerifSemiBold}>{label}</Text>
          {label && body ? ' ' : ''}
          {body}
        </Caption>
      ))}
    </View>
  )
}

/**
 * `minWidth: 0` lets long texts shrink within the row instead of pushing the caret out.
 */
const column = { flex: 1, minWidth: 0, paddingVertical: 6 } as const
// with a large text size the second goes below the first before either loses its end
const line = { alignItems: 'baseline', columnGap: 8, flexDirection: 'row', flexWrap: 'wrap' } as const
const photoStyle = { alignSelf: 'flex-start', marginVertical: 16, maxHeight: 200 } as const
