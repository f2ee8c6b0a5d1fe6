export {
  type CryptConfigSource,
  type PhotoState,
  PhotoStorageHelper,
} from './PhotoStorageHelper'
export { isFamilyPhoto, stmtzClearPhotoz, stmtzUpdatePhotoz } from './stmtz'
