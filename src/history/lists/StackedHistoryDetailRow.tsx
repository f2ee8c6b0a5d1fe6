import { DetailRowBase, type DetailRowProps, NoteIndicator, Photo } from '~/kit/detail'
import { View } from '~/platform/ui'
import type { DetailItem } from '~/track/types'
import { Body, Caption } from '~/ui/text'

/** An entry of several items, such as the vaccines of one visit: a line for each, and note and photo below the last. */
export function StackedHistoryDetailRow({
  familyKey,
  itemz,
  label,
  note,
  onPressPhoto,
  photo,
  tagBase,
}: DetailRowProps) {
  const linez: readonly DetailItem[] = itemz?.length ? itemz : [{ label }]
  return (
    <DetailRowBase alignTop>
      <View style={column}>
        {linez.map(
          (line) =>
            line.label && (
              <View key={line.label}>
                <Body>{line.label}</Body>
                {line.detail && (
                  <Caption numberOfLines={1} style={{ marginTop: 2 }}>
                    {line.detail}
                  </Caption>
                )}
              </View>
            ),
        )}
        {note ? <Caption>{note}</Caption> : null}
        {photo && (
          <Photo.Fit
            familyKey={familyKey}
            onPress={onPressPhoto}
            photo={photo}
            style={{ alignSelf: 'flex-start', maxHeight: 200 }}
            tagClick={tagBase && `photo_${tagBase}`}
          />
        )}
      </View>
      {note ? <NoteIndicator /> : null}
    </DetailRowBase>
  )
}

const column = { flex: 1, gap: 12, minWidth: 0, paddingVertical: 10 } as const
