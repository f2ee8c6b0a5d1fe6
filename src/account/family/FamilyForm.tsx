import {
  Loaded,
  useChildzIncludeDisabled,
  useFamilyChildz,
  useFamilyInvitez,
  useFamilySelfKey,
  useFamilyUserz,
  useUserSelf,
} from '~/component/model'
import type { ListedChild } from '~/model/childType'
import { useNavigation } from '~/navigation'
import { useNow } from '~/platform/ui'
import * as format from '~/util/format'
import { BodyText, ButtonRow, Row, Section } from '../kit'

interface Props {
  /** Absent for a user who has no family to share yet: the first baby makes one. */
  familyKey: string | undefined
}
interface SectionProps extends Props {
  isPrivate: boolean
  /** Of all the user's families. */
  childz: readonly ListedChild[]
}

/** Who is in a family. Each list waits for its own data: the babies can be edited where the caregivers need a network. */
export function FamilyForm({ familyKey }: Props) {
  const childz = useChildzIncludeDisabled().childz ?? []
  const section = { childz, familyKey, isPrivate: familyKey === useFamilySelfKey().familySelfKey }
  return (
    <>
      <ChildListSection {...section} />
      <PregnancyListSection {...section} />
      <CaregiverListSection {...section} />
    </>
  )
}

function ChildListSection({ familyKey, isPrivate }: SectionProps) {
  const navigation = useNavigation()
  const nowDt = useNow()
  const babies = useFamilyChildz({ familyKey }).familyChildz?.filter(({ childTypeKey }) => childTypeKey === 'CHILD')
  if (isPrivate && !babies?.length) return null
  return (
    <Section label="Children">
      {babies?.map(({ birthDate, key, name }) => (
        <Row
          info={format.withAge(format.age(birthDate, nowDt, { birthText: '' }))}
          key={key}
          label={name}
          onPress={() => navigation.navigate('/account/family/child', { childKey: key, familyKey })}
          tagClick="child_account"
          tagSecretLabel
        />
      ))}
      {!isPrivate && (
        <ButtonRow
          label="Add child"
          onPress={() => navigation.navigate('/account/family/child', { familyKey })}
          tagClick="add_child_account"
        />
      )}
    </Section>
  )
}

function PregnancyListSection({ childz }: SectionProps) {
  const navigation = useNavigation()
  const note = (
    <BodyText size={13} style={{ marginBottom: 0 }}>
      Pregnancy health tracking is only visible to you. Other caregivers cannot view what you record.
    </BodyText>
  )
  return (
    <Section footer={note} label="Pregnancy">
      {childz
        .filter(({ childTypeKey }) => childTypeKey === 'PREGNANCY')
        .map(({ disabled, dueDate, familyKey, key, name }) => (
          <Row
            arrowLabel={disabled ? 'Off' : undefined}
            info={dueDate && `Due date ${format.birthDate(dueDate)}`}
            key={key}
            label={name || 'Pregnancy'}
            onPress={() => navigation.navigate('/account/family/pregnancy', { childKey: key, familyKey })}
            tagClick="edit_pregnancy_child_account"
          />
        ))}
      <ButtonRow
        label="Add pregnancy"
        onPress={() => navigation.navigate('/account/family/pregnancy')}
        tagClick="add_pregnancy_child_account"
      />
    </Section>
  )
}

function CaregiverListSection({ childz, familyKey, isPrivate }: SectionProps) {
  const navigation = useNavigation()
  const { rootModel, userSelf } = useUserSelf()
  const members = useFamilyUserz({ familyKey })
  const invitations = useFamilyInvitez({ familyKey })
  const canInvite = familyKey && !isPrivate && childz.some(({ childTypeKey }) => childTypeKey === 'CHILD')
  return (
    <Section footer={familyKey && <Loaded of={[members, invitations]}>{() => null}</Loaded>} label="Caregivers">
      <Row
        info={userSelf && 'Your Profile'}
        label={userSelf?.name || 'You'}
        onPress={() => navigation.navigate('/account/family/userSelf')}
        tagClick="profile_account"
        tagSecretLabel
      />
      {members.familyUserz
        ?.filter(({ key }) => key !== rootModel?.user().userKey)
        .map(({ key, name }) => (
          <Row
            key={key}
            label={name || 'Caregiver'}
            onPress={() => navigation.navigate('/account/family/user', { familyKey, userKey: key })}
            tagClick="user_account"
            tagSecretLabel
          />
        ))}
      {invitations.familyInvitez?.map(({ email, key, name }) => (
        <Row
          info="Invited"
          key={key}
          label={name || email}
          onPress={() => navigation.navigate('/account/family/invite', { familyInviteKey: key, familyKey })}
          tagClick="userInvite_account"
          tagSecretLabel
        />
      ))}
      {canInvite && (
        <ButtonRow
          label="Add caregiver"
          onPress={() => navigation.navigate('/account/family/invite', { familyKey })}
          tagClick="add_userInvite_account"
        />
      )}
    </Section>
  )
}
