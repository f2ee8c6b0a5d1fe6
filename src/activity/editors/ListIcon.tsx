import { MultiImage } from '~/component'
import type { GetImageProps } from '~/track/types'
import { useUi } from '~/ui/uiConfig'

/** The picture before a name in a list to pick from. */
export function ListIcon({ getImageProps }: { getImageProps: GetImageProps }) {
  return <MultiImage imageProps={getImageProps(useUi())} style={{ height: 40, width: 40 }} />
}
