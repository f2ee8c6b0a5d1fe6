import { error as logError } from '~/client/log'
import { type FormScreenProps, FormSupport, useFormFields, useFormHeader, withFormScreen } from '~/component'
import { withRootModel } from '~/component/model'
import type { RootModel } from '~/model/rootModel/RootModel'
import type { Navigation } from '~/navigation'
import type { ServiceError } from '~/platform'
import { ErrorHeader, Screen } from '~/ui/Screen'
import { toError } from '~/util/toError'
import { BodyText, TextEditor } from '../kit'

interface Form {
  token?: string
}
interface Outer {
  navigation: Navigation
  rootModel: RootModel | null
}

/** Signs in as somebody else, with a token from the server's command line. */
export const DevelopImpersonateScreen = withRootModel(
  withFormScreen(Impersonate, (props) => new DevelopImpersonateFormSupport(props)),
)

function Impersonate(props: FormScreenProps<Form> & Outer) {
  useFormHeader(props, { saveLabel: 'Go' })
  const { field } = useFormFields(props, { debounced: true })
  return (
    <Screen keyboardAvoiding>
      <BodyText size={13}>Paste the impersonation token here:</BodyText>
      <TextEditor {...field('token')} autoCapitalize="none" autoCorrect={false} label="Token" tagSecret trailingSep />
      <ErrorHeader formError={props.formError} testID="tokenError" />
    </Screen>
  )
}

const refusals = new Map([
  ['auth/invalid-custom-token', 'Invalid token'],
  ['auth/custom-token-mismatch', 'Token does not match the expected user'],
  ['auth/network-request-failed', 'Network error, please try again'],
])

class DevelopImpersonateFormSupport extends FormSupport<Form> {
  constructor(private readonly props: Outer) {
    super()
  }

  override canSave({ token }: Form): boolean {
    return Boolean(token)
  }

  override async save({ token = '' }: Form): Promise<void> {
    try {
      await this.props.rootModel?.impersonate(token)
    } catch (failure) {
      logError('Failed to sign in with custom token:', failure)
      const { code = '', message }: ServiceError = toError(failure)
      throw this.error({ form: refusals.get(code) ?? `Error: ${message || code}` })
    }
  }

  override complete(_: Form, kind: string): boolean {
    // another user's app starts by itself; with a token of one's own, this one stays
    if (kind === 'save') this.props.navigation.popToTop()
    return kind === 'save'
  }
}
