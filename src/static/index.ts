export { type Icons, type ImageSource, image, layers } from './image'
