import { Toast } from '~/component'
import { Loaded, useChildz } from '~/component/model'
import { Rows } from '~/kit/sheet'
import type { ScreenProps } from '~/navigation'
import { Screen } from '~/ui/Screen'
import * as format from '~/util/format'
import { ButtonRow, Row, Section } from '../kit'
import { FamilyForm } from './FamilyForm'
import { toListedFamilyz } from './listedFamilyz'
import { useFamilyKey } from './useFamilyKey'

/** The user's families. Most people have one, and see it right here. */
export function FamilyListScreen({ navigation }: ScreenProps<'/account/family/list'>) {
  const profiles = useChildz()
  const choice = useFamilyKey()
  const addFamily = (
    <ButtonRow
      label="Add new family"
      onPress={() => navigation.navigate('/account/family/create')}
      tagClick="add_family_account"
    />
  )
  return (
    <Screen toast={<Toast />}>
      <Loaded of={[profiles, choice]}>
        {({ childz, defaultFamilyKey }) => {
          const familyz = toListedFamilyz(childz)
          if (familyz.length < 2)
            return (
              <>
                <FamilyForm familyKey={familyz[0]?.key ?? defaultFamilyKey} />
                <Section label="Families">{addFamily}</Section>
              </>
            )
          return (
            <Rows>
              {familyz.map(({ childCount, key, name }) => (
                <Row
                  info={`Family with ${format.number(childCount)} ${format.plural(childCount, 'children', 'child')}`}
                  key={key}
                  label={name}
                  onPress={() => navigation.navigate('/account/family', { familyKey: key })}
                  tagClick="family_account"
                  tagSecretLabel
                />
              ))}
              {addFamily}
            </Rows>
          )
        }}
      </Loaded>
    </Screen>
  )
}
