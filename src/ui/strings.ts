import { type Tmpl, tmpl } from './template'

export interface StringTree {
  readonly [key: string]: string | Tmpl | StringTree
}

const label = (text: string) => ({ label: text })
const each = <K extends string, T>(keys: readonly K[], entry: T) =>
  Object.fromEntries(keys.map((key) => [key, entry])) as Record<K, T>

const overTimeLimit = { outOfRange: 'Over time limit' }
const disabledAccount = 'This account has been disabled. Please contact support for help'
const disconnectedNetwork = 'Failed to connect to the server'
const invalidEmail = tmpl`This email\u00a0address is invalid. Please enter an address like ${tmpl.i(tmpl.t('data.exampleEmail'))}`
const measurement = {
  outOfRange: 'Must be between 0.001 and 999.999',
  requiredOne: 'At least one measurement is required',
}
const throttled = (what: string) => `Too many ${what} attempts. Please wait a minute before trying again.`

/** The texts of the sign-in screens, and the messages of form errors by field and code. */
export const strings = {
  data: {
    exampleEmail: 'name@example.com',
    examplePhone: '555-555-5555',
  },

  screen: {
    createFamily: {
      error: {
        maxlength_name: 'Name cannot be longer than 64 characters',
        required_name: 'Name is required',
        required_birthDate: 'Birthdate is required',
      },
    },
    logIn: {
      email: label('Email'),
      error: {
        email: { disabledAccount, invalid: invalidEmail },
        form: {
          default: 'Login failed. Please contact support for help',
          disconnectedNetwork,
          throttled: throttled('login'),
        },
        password: { wrong: 'The password is not correct' },
      },
      heading: 'Log In',
      ownerAway: label('Please log in again. Your entries are kept.'),
      password: label('Password'),
      progress: label('Logging in…'),
      resetPassword: label('Reset Password'),
      submit: label('Log In'),
      title: 'Log In',
    },
    register: {
      email: label('Email'),
      error: {
        maxlength: 'Name cannot be longer than 64 characters',
        name_invalid: 'Your first name is invalid',
        name_required: 'Your first name is required',
        required: 'Name is required',
        email: {
          accountExists: 'An account already exists with this email address',
          invalid: invalidEmail,
          noFamilyInvite: 'No invitation found for this email address',
        },
        name: {
          maxlength: 'Your first name cannot be longer than 64 characters',
          required: 'Your first name is required',
        },
        password: {
          weak: 'The password is not strong enough',
          unsuportedCharacters: 'The password contains unsupported characters',
        },
        form: {
          closed: 'This server takes no new accounts. Ask whoever runs it to let you sign up',
          default: 'Account creation failed. Please contact support for help',
          disconnectedNetwork,
          throttled: throttled('registration'),
        },
      },
      heading: 'Create an Account',
      name: label('Your First Name'),
      password: label('Password'),
      progress: label('Creating account…'),
      submit: label('Create Account'),
      title: 'Create Account',
    },
    resetPassword: {
      email: label('Email'),
      error: {
        email: { invalid: invalidEmail, noAccount: 'No account exists for this email' },
        form: {
          default: 'Login failed. Please contact support for help',
          disconnectedNetwork,
          throttled: throttled('reset'),
        },
      },
      heading: 'Reset Password',
      progress: label('Sending…'),
      restart: label('Try Again'),
      sent: label('Check your email to complete the process'),
      kept: label('This server sends no emails. Ask whoever runs it for the link to a new password.'),
      submit: label('Send Reset Email'),
    },
  },

  error: {
    // serves every field but "form"
    '*': { required: 'Required' },
    beginDt: {
      pregnancyEarly: 'Must be after pregnancy start date',
      future: 'Cannot be in the future',
      outOfRange: 'Over time limit',
      overlap: 'Overlaps an existing entry',
    },
    birthDateAdjusted: { lteBirthDate: 'Must be after birthdate', outOfRange: 'Must be within 40 weeks of birthdate' },
    dueDate: { past: 'Must be in the future', outOfRange: 'Must be within 40 weeks of today' },
    ...each(
      [
        'bottleBreastMilkVolume',
        'bottleFormulaVolume',
        'bottleVolume',
        'breastBothVolume',
        'breastLeftVolume',
        'breastRightVolume',
        'drinkVolume',
      ],
      { outOfRange: 'Must be between 0 and 9999.999' },
    ),
    ...each(['breastLeftDuration', 'breastRightDuration'], overTimeLimit),
    diaperType: { required: 'Select the type of diaper' },
    duration: {
      ...overTimeLimit,
      outOfRange_feedGapDay: 'Must be between 1m and 8h',
      outOfRange_pumpGapDay: 'Must be between 1m and 8h',
    },
    email: {
      invalid: tmpl`Invalid format (ex. ${tmpl.i(tmpl.t('data.exampleEmail'))})`,
      inviteSelf: 'You cannot invite yourself',
      maxlength: 'Too long (max 254 chars)',
    },
    endDt: {
      future: 'Cannot be in the future',
      lteBeginDt: 'Cannot be earlier than start time',
      overlap: 'Overlaps an existing entry',
    },
    form: {
      birthDateAdjusted_lteBirthDate: 'When using adjusted age, due date must be after birthdate',
      childGone: 'This profile is no longer in your family',
      default: 'There is a problem with your entry',
      disabledAccount,
      disconnectedNetwork,
      historyMissing: 'Some entries haven’t reached this phone yet. Try again once you have a connection',
      diskFull: 'Not saved yet: this phone is full. Make some room, then save again',
      invalid: 'This email\u00a0address is invalid. Please contact support for help',
      inviteGone: 'This invitation is no longer open',
      photoUpload: 'Please wait while photo is saved',
      required_diaperType: 'Select the type of diaper before saving',
      serverError: 'Operation failed. Please contact support for help',
      throttled: throttled('login'),
      unconfirmed: 'Check all checkboxes above to confirm',
      uneditable: 'This entry cannot be edited',
      unknown: 'Failed to complete',
    },
    name: { maxlength: 'Too long (max 64 chars)', required: 'Name is required' },
    password: { wrong: 'The password is not correct' },
    phone: { invalid: tmpl`Invalid format (ex. ${tmpl.i(tmpl.t('data.examplePhone'))})` },
    photo: { uploadError: 'Photo save failed', uploading: 'Photo is begin saved' },
    ...each(['diastolic', 'glucose', 'systolic'], { outOfRange: 'Must be between 0 and 999.999' }),
    ...each(['headSize', 'height', 'weight'], measurement),
    medicineDose: { outOfRange: 'Must be between 0.001 and 999999.999' },
    scheduleTimePartialz: { outOfRange: 'Must be during daytime hours', tooEarly: 'Must be after previous nap' },
    temperature: { outOfRange: 'Must be between 0.01 and 999.99' },
  },
} satisfies StringTree
