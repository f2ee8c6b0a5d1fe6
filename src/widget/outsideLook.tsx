/** The app's words and pictures, for the panel in which a browser shows widgets, lock screen and watch. */
import type { ChildTypeKey } from '~/commons/types'
import { MultiImage } from '~/component'
import { AvatarImage } from '~/kit/profile'
import { ChildType } from '~/model/childType'
import type { OutsideLook } from '~/platform'
import { TrackType } from '~/track'
import { UiProvider, useUi } from '~/ui/uiConfig'

export const outsideLook: OutsideLook = {
  Theme: UiProvider,
  // A key that isn't in `byKey` gives undefined instead of an error.
  label: (trackTypeKey) => TrackType.byKey[trackTypeKey]?.label,
  Icon({ trackTypeKey }) {
    const ui = useUi()
    const type = TrackType.byKey[trackTypeKey]
    // For an unknown kind `type` is undefined, so nothing is drawn.
    return type && <MultiImage imageProps={type.getImageProps(ui)} style={{ height: 32, width: 32 }} />
  },
  Avatar({ type, tintKey }) {
    // Widened to a record of unknowns, because `tintKey` may name no colour, or something that
    // isn't a plain string. In both cases the check below passes on undefined, and the picture is
    // drawn without a tint.
    const colorz: Record<string, unknown> = useUi().std.color
    const tint = colorz[tintKey ?? '']
    return (
      <AvatarImage
        childTypeKey={ChildType.of({ childTypeKey: type }).key as ChildTypeKey}
        style={{ height: 44, width: 44 }}
        tintColor={typeof tint === 'string' ? tint : undefined}
      />
    )
  },
}
