export { FillAspectRatio } from './FillAspectRatio'
export { FixedRow } from './FixedRow'
export { InfoButton, type InfoButtonProps } from './InfoButton'
export { type ImageLayers, MultiImage, MultiImageAnimated } from './MultiImage'
export { Offscreen, type OffscreenRef } from './Offscreen'
export { OverlayFrame } from './OverlayFrame'
/** @public */
export { RefreshControl } from './RefreshControl'
export { Toast } from './Toast'
