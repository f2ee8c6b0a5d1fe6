export { type ImageSource, image } from './image'
