import { clamp } from '~/util/value'

/** Width by height. Of a long screenshot or a panorama the frame cuts the ends off: in its full shape, nothing would be left between the edges. */
export const frameShape = (width: number, height: number): number => clamp(width / height, 1 / 4, 4)
