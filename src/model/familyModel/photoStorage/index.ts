export {
  type CryptConfigSource,
  type PhotoState,
  PhotoStorageHelper,
} from './PhotoStorageHelper'
export { isFamilyPhoto, stmtOfferPhotoz, stmtzClearPhotoz, stmtzUpdatePhotoz } from './stmtz'
