import { Button, IconTile, makeStyles, PinField, space, Stack, Text, TextField } from '@brivel/ui';
import { useEffect, useRef } from 'react';
import type { TextInput } from 'react-native';
import { describeAccount } from '../account/identity';
import { CardHeader, Strong } from '../frame/card-header';
import { LinkLine } from '../frame/link-line';
import { Outcome } from '../frame/outcome';
import type { LoginStageProps } from './login-flow';
import { loginTexts } from './login-texts';

const MODE_ICONS = { password: 'lock', otp: 'message', pin: 'keypad' } as const;

function CredentialsHeader({ flow, state: { mode, account, workspace } }: LoginStageProps) {
  const styles = useStyles();
  const { identifier, channel } = describeAccount(account);
  const leads = {
    password: 'Enter your password or login with OTP to continue',
    otp: `Check your ${channel} to get your one-time login code.`,
    pin: 'Enter your 6-digit PIN to login to your cashier account.',
  };
  return (
    <>
      <CardHeader
        back={{ onPress: flow.back }}
        picture={<IconTile name={MODE_ICONS[mode]} size={48} />}
        title={loginTexts.title[mode]}
        lead={leads[mode]}
      />
      <Stack gap="none" style={styles.who}>
        <Text variant="caption" tone="muted" align="center">
          {'Workspace: '}
          <Strong>{workspace || '-'}</Strong>
        </Text>
        <Text align="center" numberOfLines={1}>
          {identifier}
        </Text>
      </Stack>
    </>
  );
}

function SecretField({ flow, state: { mode, secrets, busy } }: LoginStageProps) {
  const input = useRef<TextInput>(null);
  const editable = busy === null;

  // Also after a failed try, which took the focus away. A frame later: the screen may only now come to the front.
  useEffect(() => {
    if (!editable) return undefined;
    const frame = requestAnimationFrame(() => {
      // A browser leaves the focus where it was, and without a new one nothing gets selected.
      input.current?.blur();
      input.current?.focus();
    });
    return () => cancelAnimationFrame(frame);
  }, [editable]);

  const field = {
    value: secrets[mode],
    onChangeText: (secret: string) => flow.setSecret(mode, secret),
    onSubmit: () => void flow.signIn(),
    returnKeyType: 'go',
    editable,
  } as const;

  if (mode === 'pin') {
    // A refused PIN stays, and its cells take no more digits: selected, it gives way to the next one.
    return <PinField {...field} ref={input} label="6-digit PIN" selectTextOnFocus={field.value.length === 6} />;
  }
  if (mode === 'password') {
    return (
      <TextField
        {...field}
        ref={input}
        password
        label="Password"
        placeholder="Password"
        autoComplete="current-password"
      />
    );
  }
  return (
    <TextField
      {...field}
      ref={input}
      label="One-time code"
      placeholder="Enter code"
      keyboardType="number-pad"
      autoComplete="one-time-code"
    />
  );
}

export function CredentialsStage({
  flow,
  state,
  onForgotPassword,
}: LoginStageProps & { readonly onForgotPassword: () => void }) {
  const { mode, codeBusy } = state;
  return (
    <>
      <CredentialsHeader flow={flow} state={state} />
      <SecretField key={mode} flow={flow} state={state} />
      <Button large label="Login" busy={state.busy !== null} onPress={() => void flow.signIn()} />
      <Outcome error={state.error} message={state.message} />
      <Stack gap="xs">
        {mode === 'password' && (
          <>
            <LinkLine text="Forgot Password?" link="Retrieve here" onPress={onForgotPassword} />
            <Button
              variant="secondary"
              label="Login with OTP"
              busy={codeBusy}
              onPress={() => void flow.requestCode()}
            />
            <Button variant="quiet" label="Use cashier PIN instead" onPress={() => flow.switchToPin()} />
          </>
        )}
        {mode === 'otp' && (
          <LinkLine
            text="Did not receive code?"
            link="Request Again"
            disabled={codeBusy}
            onPress={() => void flow.resendCode()}
          />
        )}
        {mode !== 'password' && (
          <Button variant="secondary" label="Login with Password" onPress={() => flow.switchToPassword()} />
        )}
      </Stack>
    </>
  );
}

const useStyles = makeStyles((theme) => ({
  who: {
    paddingVertical: space.sm,
    paddingHorizontal: space.lg,
    borderRadius: theme.radiusLg,
    backgroundColor: theme.surfaceAlt,
  },
}));
