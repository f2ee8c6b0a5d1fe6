import { util } from '../codec'
import { field, recordType } from '../fields'

export const toAlbumTrackTypeItem = recordType('ALBUM', field('albumName', util.string))
