/*
 * Asks in an alert before entries are erased that may exist nowhere else, and resolves to true
 * only for "Erase". The lifecycle takes this function as a service, so tests can give their own
 * answer.
 */
import { alert } from '~/platform/ui'

const TITLE = 'Erase your earlier entries?'
const TEXT = `This phone has entries of your earlier account, which the server no longer knows. There may be no other copy, and your new account can’t open them.

To keep them, log out, and ask whoever runs the server whether a newer copy has your account.`

/** Closing the question without an answer keeps them. */
export const mayErase = (): Promise<boolean> =>
  new Promise((resolve) =>
    alert(
      TITLE,
      TEXT,
      [
        { text: 'Log Out', style: 'cancel', onPress: () => resolve(false) },
        { text: 'Erase', style: 'destructive', onPress: () => resolve(true) },
      ],
      { cancelable: false },
    ),
  )
