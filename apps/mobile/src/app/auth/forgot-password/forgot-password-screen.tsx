import { Button, Divider, FormScreen, IconTile, Stack, Text, TextField } from '@brivel/ui';
import { useEffect, useRef } from 'react';
import type { TextInput, View } from 'react-native';
import { useFlow } from '../../common';
import { AccountField } from '../account/account-field';
import { describeAccount } from '../account/identity';
import type { AuthScreenProps } from '../auth-screen-props';
import { CardHeader, Strong } from '../frame/card-header';
import { leaveScreen } from '../frame/leave-screen';
import { LoginBackground } from '../frame/login-background';
import { Outcome } from '../frame/outcome';
import { useBackButton } from '../frame/use-back-button';
import { createForgotPasswordFlow } from './forgot-password-flow';

export function ForgotPasswordScreen({ navigation, route }: AuthScreenProps<'ForgotPassword'>) {
  const [flow, { account, workspace, busy, sent, error }] = useFlow(() => createForgotPasswordFlow(route.params));
  const workspaceInput = useRef<TextInput>(null);
  const { identifier, channel, isValid } = describeAccount(account);
  const leave = () => leaveScreen(navigation);
  useBackButton(leave);

  // The field or button that had the focus goes with the form.
  const backToLoginButton = useRef<View>(null);
  useEffect(() => {
    if (sent) backToLoginButton.current?.focus();
  }, [sent]);

  return (
    <FormScreen background={<LoginBackground />}>
      <CardHeader
        back={{ onPress: leave, label: 'Back to login' }}
        title="Forgot Password"
        lead="Reset your password via OTP"
      />
      <Divider />
      {sent ? (
        <>
          <Stack gap="sm" align="center" role="status">
            <IconTile name="send" tone="success" size={48} />
            <Text variant="heading">Code Sent</Text>
            <Text tone="muted" align="center">
              {'We sent a login code to '}
              <Strong>{identifier}</Strong>
              {'. Use it on the login screen with the '}
              <Strong>Login with OTP</Strong>
              {' option.'}
            </Text>
          </Stack>
          <Button
            ref={backToLoginButton}
            large
            label="Back to Login"
            onPress={() => navigation.popTo('Login', flow.loginParams())}
          />
        </>
      ) : (
        <>
          <Stack gap="xs">
            <Text tone="muted">
              {"We'll send a one-time login code to "}
              <Strong>{identifier || `your ${channel}`}</Strong>
              {' so you can access your account.'}
            </Text>
            <Text tone="muted">
              {'Workspace: '}
              <Strong>{workspace.trim() || 'Auto-detect'}</Strong>
            </Text>
          </Stack>
          <AccountField
            value={account}
            onChangeText={flow.setAccount}
            returnKeyType="next"
            editable={!busy}
            onSubmit={() => workspaceInput.current?.focus()}
          />
          <TextField
            ref={workspaceInput}
            label="Workspace"
            placeholder="Auto-detect from account"
            value={workspace}
            onChangeText={flow.setWorkspace}
            autoCapitalize="characters"
            autoCorrect={false}
            returnKeyType="send"
            editable={!busy}
            onSubmit={() => void flow.sendCode()}
          />
          <Button large label="Send Reset Code" busy={busy} disabled={!isValid} onPress={() => void flow.sendCode()} />
          <Outcome error={error} />
        </>
      )}
    </FormScreen>
  );
}
