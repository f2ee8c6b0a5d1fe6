import { SectionListHeader as PlatformHeader } from '~/platform/ui'
import { partitionStyle, type Style } from '~/ui/style'
import { type Ui, useUi } from '~/ui/uiConfig'

export interface SectionListHeaderProps {
  label: string
  /** Its text entries are for the label. */
  style?: Style
  ui?: Ui
}

/** Names a section of a long list. */
export function SectionListHeader({ label, style, ui: given }: SectionListHeaderProps) {
  const ui = useUi({ ui: given })
  const [labelStyle, boxStyle] = partitionStyle(style, 'text')
  return (
    <PlatformHeader
      label={label}
      labelStyle={[ui.style.sansSerifMd, { color: ui.color.kuviBlueWhite, fontSize: 14 }, labelStyle]}
      style={[{ backgroundColor: ui.color.creamDark }, boxStyle]}
    />
  )
}
