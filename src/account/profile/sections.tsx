/** What a profile's page offers besides its fields, once the profile is stored. */
import type { ReactNode } from 'react'
import { named } from '~/client/log'
import { useChildAvatarz, useChildz } from '~/component/model'
import { type AvatarContext, ChildAvatarHelper, ChildSelfAvatarHelper } from '~/kit/photoPicking'
import { Rows } from '~/kit/sheet'
import type { ListedChild } from '~/model/childType'
import { useNavigation } from '~/navigation'
import { View } from '~/platform/ui'
import { toProfilePageParams } from '~/track/historyParams'
import { Sep } from '~/ui/Sep'
import { useUi } from '~/ui/uiConfig'
import { ExportRow } from '../export/ExportRow'
import { AvatarEditButton, Row, Section } from '../kit'

/**
 * Shared by the sections here; only a failed choice of a picture writes to it.
 */
const log = named('account/profile')

interface Props {
  /**
   * Has to be a stored profile, because the pages and the export are addressed by its key together
   * with its family's key.
   */
  profile: ListedChild
  /** Ends the names of the clicks. */
  tagBase: string
}

/**
 * Rows passed as children come after the activities row, so that a page can add its own settings
 * without a section of its own.
 */
export function FamilyChildSettingsSection({ children, profile, tagBase }: Props & { children?: ReactNode }) {
  const navigation = useNavigation()
  const params = useProfileParams(profile)
  return (
    <Section label="Settings" style={spaced}>
      <Row
        label="Edit Activities"
        onPress={() => navigation.navigate('/account/family/trackConfig', params)}
        tagClick={`trackConfig_${tagBase}`}
      />
      {children}
    </Section>
  )
}

/** What has been recorded: to look at, and to take along. */
export function FamilyChildHistorySection({ profile, tagBase }: Props) {
  // The rows for notes and photos are there from the first render. The export waits for the root
  // model, which it needs to read the records, and so its row may appear a little later.
  const navigation = useNavigation()
  const params = useProfileParams(profile)
  // The list is handed to the export for the name in the file; a pregnancy passes null instead.
  const { childz, rootModel } = useChildz()
  return (
    <>
      <Section label="Notes & Photos" style={{ marginTop: 20 }}>
        <Row
          label="All Notes"
          onPress={() => navigation.navigate('/history/notes', params)}
          tagClick={`notes_${tagBase}`}
        />
        <Row
          label="All Photos"
          onPress={() => navigation.navigate('/history/photos', params)}
          tagClick={`photos_${tagBase}`}
        />
      </Section>
      <Sep />
      <Rows>
        {rootModel && (
          <ExportRow
            childKey={profile.key}
            // a pregnancy's file carries no name
            childz={profile.childTypeKey === 'PREGNANCY' ? null : childz}
            familyKey={profile.familyKey}
            rootModel={rootModel}
            tagBase={tagBase}
          />
        )}
      </Rows>
    </>
  )
}

/** The profile's picture above its fields; a press picks another. */
export function AvatarSection({ profile: { childTypeKey, familyKey, key: childKey } }: Pick<Props, 'profile'>) {
  // All hooks run on each render, including the one inside the context below, so none of them may
  // move into the press handler or behind a condition.
  const ui = useUi()
  const { childAvatarz, rootModel } = useChildAvatarz()
  const context: AvatarContext = { childAvatarz, childKey, familyKey, navigation: useNavigation(), rootModel }
  // The user's own profile has a helper of its own, which takes the context and the ui with the
  // call. Children and pregnancies share the other one, which takes the context when it is built.
  // Both answer with a promise, so one handler for failures serves the two.
  const select = () => {
    const selection =
      childTypeKey === 'PARENT'
        ? new ChildSelfAvatarHelper().selectAvatar(context, ui)
        : new ChildAvatarHelper({ props: context }).selectAvatar()
    // A press handler has nobody to await it, so without this catch a failure would end as an
    // unhandled rejection. The user sees no message; the picture just stays as it was.
    selection.catch((error) => log.error('selectAvatar', error))
  }
  return (
    <>
      <View style={{ alignItems: 'center', paddingVertical: 16 }}>
        <AvatarEditButton
          childAvatar={childAvatarz?.[childKey]}
          childTypeKey={childTypeKey}
          onPress={select}
          testID="avatar"
        />
      </View>
      <Sep />
    </>
  )
}

/**
 * A hook itself, since it reads the list of children: call it at the top of a component. It gives
 * the settings and the history pages the same parameters, so both open on this profile.
 */
function useProfileParams({ familyKey, key: childKey }: ListedChild) {
  return toProfilePageParams({ childKey, childz: useChildz().childz, familyKey })
}

const spaced = { marginBottom: 0, marginTop: 20 } as const
