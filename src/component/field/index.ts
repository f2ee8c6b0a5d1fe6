export { BottomEditingField } from './BottomEditingField'
export { InlineEditingField } from './InlineEditingField'
export { NavigateEditingField } from './NavigateEditingField'
export { VerticalEditingField } from './VerticalEditingField'
