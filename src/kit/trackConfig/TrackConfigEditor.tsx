/*
 * Lists the pairs of `value` that belong to one child type as checkboxes and keeps no state of its
 * own. A press builds a whole new list of pairs from `value`, with one of them flipped, and hands
 * it to `onChange`. The boxes change only when the parent passes that list back as `value`.
 */
import { tagClick } from '~/client/tag'
import type { ChildTypeKey, TrackTypeKey } from '~/commons/types'
import { CheckboxEditor, MultiImage } from '~/component'
import { TrackTypeConfig, type TrackTypePairs } from '~/model/userConfigTrack'
import { View } from '~/platform/ui'
import { TrackType } from '~/track'
import { Sep } from '~/ui/Sep'
import type { Style } from '~/ui/style'
import { useUi } from '~/ui/uiConfig'
import { camelCase } from '~/util/text'

export interface TrackConfigEditorProps {
  value: TrackTypePairs
  onChange: (value: TrackTypePairs) => void
  /** Whose activities are listed; a baby's unless told otherwise. */
  childTypeKey?: ChildTypeKey
  tagBase?: string
  editing?: boolean
  onEditing?: (open: boolean) => void
  style?: Style
}

/** A switch for every activity that can be recorded. */
export function TrackConfigEditor({
  childTypeKey = 'CHILD',
  editing,
  onChange,
  onEditing,
  style,
  tagBase,
  value,
}: TrackConfigEditorProps) {
  const ui = useUi()
  // A key that `TrackType.byKey` lacks gives undefined here, which equals no child type, so such a
  // pair gets no row.
  const isShown = ([key]: TrackTypePairs[number]) => TrackType.byKey[key]?.childTypeKey === childTypeKey

  const toggle = (pressed: TrackTypeKey) => {
    // Runs over the pairs of other child types too, which keep their state: `onChange` gets the
    // full list, not just the rows on screen.
    const next = TrackTypeConfig.withDefault(value).map(([key, on]) => [key, key === pressed ? !on : on] as const)
    // When the press would leave no type on at all, it ends here, before the click is counted. The
    // later check is narrower: a type that is on but not listed doesn't satisfy it.
    if (!next.some(([, on]) => on)) return
    if (tagBase) tagClick(`${camelCase(pressed)}_${tagBase}`)
    // with nothing to record, the activity tab would be empty
    if (next.some((pair) => pair[1] && isShown(pair))) onChange(next)
  }

  return (
    <View style={[{ backgroundColor: ui.color.whiteSurface }, style]}>
      <Sep />
      {value.filter(isShown).map(([key, on]) => {
        const type = TrackType.byKey[key]
        return (
          <View key={key}>
            <CheckboxEditor
              editing={editing}
              icon={<MultiImage imageProps={type?.getImageProps(ui)} style={icon} />}
              label={type?.labelConfig ?? type?.label}
              onChange={() => toggle(key)}
              onEditing={onEditing}
              testID={key}
              value={on}
            />
            <Sep />
          </View>
        )
      })}
    </View>
  )
}

const icon = { height: 50, width: 50 } as const
