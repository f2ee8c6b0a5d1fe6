import { type RefreshControlProps as PlatformProps, RefreshControl as PlatformRefreshControl } from '~/platform/ui'
import { useUi } from '~/ui/uiConfig'

export type RefreshControlProps = PlatformProps

/** Pull to refresh, in the colours of the theme. @public */
export function RefreshControl({ ...props }: RefreshControlProps) {
  const { color } = useUi()
  return (
    <PlatformRefreshControl
      colors={[color.kuviBlueLight]}
      tintColor={color.kuviBlueWhite}
      titleColor={color.kuviBlueWhite}
      {...props}
    />
  )
}
