import { expect, test } from 'vitest'
import * as cloudfn from '~/client/cloudfn'
import { platform } from '~/platform'
import { AuthHelper } from '~/session/auth'
import { FormError } from '~/util/formError'
import { type Consequence, deleteAccount } from './deletion'

const consequencez: Consequence[] = [
  { key: 'family', kind: 'leaveFamily', familyName: 'Mia' },
  { key: 'logOut', kind: 'logOut' },
]
const all = ['family', 'logOut']
/**
 * Used for the empty password alone, so that case tests the real helper's own refusal.
 */
const real = new AuthHelper(cloudfn, platform.prefs)

test.each([
  ['an item not ticked', ['logOut'], 'right', { deleted: true }, { form: 'unconfirmed' }, []],
  ['no password', all, '', { deleted: true }, { password: 'wrong' }, []],
  ['a wrong password', all, 'wrong', { deleted: true }, { password: 'wrong' }, ['accounts']],
  ['a refusal', all, 'right', { deleted: false }, { form: 'serverError' }, ['accounts', 'delete']],
  ['no answer', all, 'right', null, { form: 'serverError' }, ['accounts', 'delete']],
  ['all in order', all, 'right', { deleted: true }, undefined, ['accounts', 'delete']],
])('%s', async (_, ticked, password, answer, formError, expected) => {
  const asked: string[] = []
  const user = {
    email: 'anna@home.test',
    async delete() {
      asked.push('delete')
      return answer
    },
  }
  const authHelper = {
    async reauthenticate(email: string, given: string) {
      // Returns before anything is noted, which is why the case without a password expects an
      // empty list.
      if (!given) return real.reauthenticate(email, given)
      asked.push('accounts')
      if (given !== 'right') throw new FormError({ password: 'wrong' })
    },
  }
  // Success resolves to undefined and a refusal to its error map, so one comparison covers both
  // outcomes.
  const failure = await deleteAccount({ confirm: new Set(ticked), password }, consequencez, user, authHelper).catch(
    (error: FormError) => error.formError,
  )
  expect([failure, asked]).toEqual([formError, expected])
})
