import { named } from '~/client/log'
import type { RootModel } from '~/model/rootModel/RootModel'
import { copyToAvatarPhoto, deletePhoto } from '~/native/photoFile'
import type { Navigation } from '~/navigation'
import { type Ui, uiConfig } from '~/ui/uiConfig'
import { PhotoHelper, type PhotoSelection } from './PhotoHelper'

const log = named('component/app/photoHelper')

/** The profile whose picture is chosen. */
export interface AvatarContext {
  readonly childAvatarz?:
    | { readonly [childKey: string]: { readonly uri?: string } | null | undefined }
    | null
    | undefined
  readonly childKey: string
  readonly familyKey: string
  readonly navigation: Pick<Navigation, 'navigate'>
  readonly rootModel: RootModel | null
}

/** The picture takes effect where it is placed in its circle; until then the old one stays. */
class AvatarHelper extends PhotoHelper<AvatarContext> {
  protected async pickAvatar(context: AvatarContext, ui: Ui): Promise<PhotoSelection> {
    const { childAvatarz, childKey, familyKey, navigation } = context
    log.debug('childAvatarz', childAvatarz)
    const selection = await this.selectPhoto(childAvatarz?.[childKey]?.uri, ui, context)
    if ('photoUri' in selection && selection.photoUri)
      navigation.navigate('/account/family/child/avatar', { avatarPhotoUri: selection.photoUri, childKey, familyKey })
    return selection
  }

  /** The entry first: one without a file would show as a broken picture. */
  protected override async deletePrevPhoto(
    photoUri: string,
    { childKey, familyKey, rootModel }: AvatarContext,
  ): Promise<void> {
    await rootModel?.user().family(familyKey)?.childAvatarz().updateChild(childKey, null)
    await deletePhoto(photoUri)
  }

  protected override savePhoto(pickedUri: string): Promise<{ photoUri: string }> {
    return copyToAvatarPhoto(pickedUri)
  }
}

/** For a baby or a pregnancy, on its settings screen. */
export class ChildAvatarHelper extends AvatarHelper {
  private readonly screen: { readonly props: AvatarContext & { readonly ui?: Ui } }

  constructor(screen: ChildAvatarHelper['screen']) {
    super({ promptTitle: 'Change Child Photo' })
    this.screen = screen
  }

  selectAvatar(): Promise<PhotoSelection> {
    return this.pickAvatar(this.screen.props, uiConfig(this.screen))
  }
}

/** For the user's own profile. */
export class ChildSelfAvatarHelper extends AvatarHelper {
  constructor() {
    super({ promptTitle: 'Change Your Photo' })
  }

  selectAvatar(context: AvatarContext, ui: Ui): Promise<PhotoSelection> {
    return this.pickAvatar(context, ui)
  }
}
