export { ClearIav } from './ClearIav'
export { EmailIav } from './EmailIav'
export { SelectIav } from './SelectIav'
