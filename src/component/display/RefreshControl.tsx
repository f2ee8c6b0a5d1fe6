import { type RefreshControlProps as PlatformProps, RefreshControl as PlatformRefreshControl } from '~/platform/ui'
import { type Ui, useUi } from '~/ui/uiConfig'

export type RefreshControlProps = PlatformProps & { ui?: Ui }

/** Pull to refresh, in the colours of the theme. */
export function RefreshControl({ ui: given, ...props }: RefreshControlProps) {
  const { color } = useUi({ ui: given })
  return (
    <PlatformRefreshControl
      colors={[color.kuviBlueLight]}
      tintColor={color.kuviBlueWhite}
      titleColor={color.kuviBlueWhite}
      {...props}
    />
  )
}
