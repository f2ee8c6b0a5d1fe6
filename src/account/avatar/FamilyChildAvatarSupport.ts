import { named } from '~/client/log'
import { FormSupport } from '~/component'
import type { ChildAvatar, FamilyChildAvatarzModel } from '~/model/familyModel/familyChildz/avatarz'
import { deletePhoto } from '~/native/photoFile'
import { assert } from '~/util/assert'

const log = named('account/avatar')

export interface AvatarProps {
  /** Absent when the user has lost the family meanwhile. */
  avatarz: Pick<FamilyChildAvatarzModel, 'getChild' | 'updateChild'> | undefined
  avatarPhotoUri: string | undefined
  childKey: string
}

/** The picked file belongs to the screen until Save hands it to the profile; every other way out deletes it. */
export class FamilyChildAvatarSupport extends FormSupport<ChildAvatar> {
  private readonly props: AvatarProps

  constructor(props: AvatarProps) {
    super()
    this.props = props
  }

  override createEmptyForm(): ChildAvatar {
    return { uri: this.props.avatarPhotoUri }
  }

  override canSave({ uri }: ChildAvatar): boolean {
    return !!uri
  }

  /** The old file goes last: if the record can't be written, the profile keeps the picture that it had. */
  override async save(avatar: ChildAvatar): Promise<void> {
    const { avatarz, childKey } = this.props
    assert(avatarz, 'family.missing')
    const before = await avatarz.getChild(childKey)
    await avatarz.updateChild(childKey, avatar)
    if (before?.uri !== avatar.uri) await discard(before?.uri)
  }

  override async cancel({ uri }: ChildAvatar): Promise<void> {
    const { avatarz, childKey } = this.props
    if ((await avatarz?.getChild(childKey))?.uri !== uri) await discard(uri)
  }
}

/** A file that stays behind is no reason to keep anybody on the screen. */
async function discard(uri: string | undefined): Promise<void> {
  if (uri) await deletePhoto(uri).catch((error) => log.warn('deletePhoto', error))
}
