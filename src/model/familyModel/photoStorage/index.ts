export {
  type CryptConfigSource,
  type PhotoState,
  PhotoStorageHelper,
  type PhotoStorageOptions,
} from './PhotoStorageHelper'
export { isFamilyPhoto, type PhotoStatus, stmtzClearPhotoz, stmtzUpdatePhotoz } from './stmtz'
