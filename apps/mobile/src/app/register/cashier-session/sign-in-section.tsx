import type { RestaurantPosActions, WorkspaceLoginFlow } from '@brivel/register';
import { Button, LinkButton, PillButton, Row, Stack, Text, TextField } from '@brivel/ui';

export type SignInHandlers = Pick<
  RestaurantPosActions,
  | 'onWorkspaceLoginEmailChange'
  | 'onWorkspaceResolveTenant'
  | 'onWorkspaceBackToEmailStep'
  | 'onWorkspaceSignInMethodChange'
  | 'onWorkspaceCredentialFieldChange'
  | 'onWorkspaceSignInSubmit'
  | 'onWorkspaceGenerateOtp'
  | 'onWorkspaceBiometricSignIn'
>;

interface SignInProps extends SignInHandlers {
  readonly form: WorkspaceLoginFlow;
  readonly tenant: string;
}

const PIN_LENGTH = 6;
const METHODS = [
  { method: 'password', label: 'Password' },
  { method: 'pin', label: 'PIN' },
  { method: 'otp', label: 'OTP' },
] as const;

export function SignInSection(props: SignInProps) {
  return (
    <Stack gap="md">
      <Text variant="subheading">Sign in</Text>
      {props.form.phase === 'email' ? <EmailStep {...props} /> : <CredentialsStep {...props} />}
    </Stack>
  );
}

function EmailStep({ form, onWorkspaceLoginEmailChange, onWorkspaceResolveTenant }: SignInProps) {
  const resolve = () => void (form.busy || onWorkspaceResolveTenant());
  return (
    <>
      <TextField
        label="Work email"
        hint={`Country: ${form.countryName} (US)`}
        placeholder="name@yourbusiness.com"
        inputMode="email"
        enterKeyHint="go"
        autoCapitalize="none"
        autoCorrect={false}
        value={form.email}
        onChangeText={onWorkspaceLoginEmailChange}
        onSubmit={resolve}
      />
      <Button label="Continue" busy={form.busy} busyLabel="Looking up tenant…" onPress={resolve} />
    </>
  );
}

function CredentialsStep({ form, tenant, ...handlers }: SignInProps) {
  const { busy, method } = form;
  const account = form.email.trim();
  const submit = () => void (busy || handlers.onWorkspaceSignInSubmit());
  const type = (text: string) => handlers.onWorkspaceCredentialFieldChange(method, text);
  const field = {
    hideLabel: true,
    enterKeyHint: 'go',
    value: form[method],
    onChangeText: type,
    onSubmit: submit,
  } as const;

  return (
    <>
      <Stack gap="none" align="flex-start">
        <Text>
          {'Tenant '}
          <Text bold>{tenant || '…'}</Text>
        </Text>
        {account ? <Text tone="muted">{`Account: ${account}`}</Text> : null}
        <LinkButton
          label="Use a different email"
          disabled={busy}
          onPress={() => void handlers.onWorkspaceBackToEmailStep()}
        />
      </Stack>
      <Text variant="label">Sign-in method</Text>
      <Row wrap>
        {METHODS.map((each) => (
          <PillButton
            key={each.method}
            label={each.label}
            active={each.method === method}
            onPress={() => handlers.onWorkspaceSignInMethodChange(each.method)}
          />
        ))}
      </Row>
      {method === 'password' && (
        <TextField {...field} password label="Account password" placeholder="Account password" />
      )}
      {method === 'pin' && (
        <TextField
          {...field}
          secureTextEntry
          label="6-digit cashier PIN"
          placeholder="6-digit cashier PIN"
          inputMode="numeric"
          maxLength={PIN_LENGTH}
          onChangeText={(text) => type(text.replace(/\D/g, '').slice(0, PIN_LENGTH))}
        />
      )}
      {method === 'otp' && (
        <>
          <Button
            variant="secondary"
            label={busy ? '…' : 'Send OTP'}
            disabled={busy}
            onPress={() => void handlers.onWorkspaceGenerateOtp()}
          />
          <TextField
            {...field}
            label="One-time code"
            placeholder="One-time code"
            inputMode="numeric"
            autoCapitalize="none"
          />
        </>
      )}
      <Button label="Sign in" busy={busy} busyLabel="Signing in…" onPress={submit} />
      {form.biometricAvailable && (
        <Button
          variant="secondary"
          label="👆  Sign in with fingerprint"
          disabled={busy}
          onPress={() => void handlers.onWorkspaceBiometricSignIn()}
        />
      )}
    </>
  );
}
