import { Button, type ButtonProps } from '~/component'
import { useUi } from '~/ui/uiConfig'

/** The quiet button in the middle, at the end of a page. */
export function OutlinedButton({ style, ...props }: ButtonProps) {
  const backgroundColor = useUi().color.whiteSurface
  return (
    <Button
      {...props}
      secondary
      style={[{ alignSelf: 'center', backgroundColor, borderRadius: 22, borderWidth: 1 }, style]}
    />
  )
}
