import { copyToTrackPhoto } from '~/native/photoFile'
import { PhotoHelper } from './PhotoHelper'

interface FamilyFolder {
  /** The family's key: its photos lie in a folder of their own. */
  pathPrefix: string
}

/** For photos of records. A replaced photo may still belong to a stored record, so deleting is the photo model's matter. */
export class TrackPhotoHelper extends PhotoHelper<FamilyFolder> {
  protected override async deletePrevPhoto(): Promise<void> {}

  protected override savePhoto(pickedUri: string, { pathPrefix }: FamilyFolder): Promise<{ photoUri: string }> {
    return copyToTrackPhoto(pickedUri, { pathPrefix })
  }
}
