export { type Icons, type ImageSource, image, type LayeredName, layers } from './image'
