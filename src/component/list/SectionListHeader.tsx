import { SectionListHeader as PlatformHeader } from '~/platform/ui'
import { partitionStyle, type Style } from '~/ui/style'
import { useUi } from '~/ui/uiConfig'

export interface SectionListHeaderProps {
  label: string
  /** Its text entries are for the label. */
  style?: Style
}

/** Names a section of a long list. */
export function SectionListHeader({ label, style }: SectionListHeaderProps) {
  const ui = useUi()
  const [labelStyle, boxStyle] = partitionStyle(style, 'text')
  return (
    <PlatformHeader
      label={label}
      labelStyle={[ui.style.sansSerifMd, { color: ui.color.kuviBlueWhite, fontSize: 14 }, labelStyle]}
      // at night the cream can't be told from the ground of the rows
      style={[{ backgroundColor: ui.color[ui.config.dark ? 'warmNeutral' : 'creamDark'] }, boxStyle]}
    />
  )
}
