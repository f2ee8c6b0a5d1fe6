export { ClearIav, type ClearIavProps } from './ClearIav'
export { EmailIav, type EmailIavProps } from './EmailIav'
export { SelectIav, type SelectIavProps } from './SelectIav'
