import { useTexts } from '@brivel/core';
import { Button, Divider, FormScreen, IconTile, Stack, Text, TextField } from '@brivel/ui';
import { useEffect, useRef } from 'react';
import type { TextInput, View } from 'react-native';
import { AccountField } from '../account/account-field';
import { describeAccount } from '../account/identity';
import type { AuthScreenProps } from '../auth-routes';
import { authTexts } from '../auth-texts';
import { CardHeader, Outcome, Strong } from '../frame/card-parts';
import { leaveScreen } from '../frame/leave-screen';
import { LoginBackground } from '../frame/login-background';
import { useBackButton } from '../frame/use-back-button';
import { useFlow } from '../../flows/use-flow';
import { createForgotPasswordFlow } from './forgot-password-flow';
import { forgotPasswordTexts } from './forgot-password-texts';

export function ForgotPasswordScreen({ navigation, route }: AuthScreenProps<'ForgotPassword'>) {
  const t = useTexts(forgotPasswordTexts);
  const shared = useTexts(authTexts);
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
      <CardHeader back={{ onPress: leave, label: t.back }} title={t.title} lead={t.lead} />
      <Divider />
      {sent ? (
        <>
          <Stack gap="sm" align="center" role="status">
            <IconTile name="send" tone="success" size={48} />
            <Text variant="heading">{t.sentTitle}</Text>
            <Text tone="muted" align="center">
              {t.sentBefore}
              <Strong>{identifier}</Strong>
              {t.sentBetween}
              <Strong>{shared.loginWithOtp}</Strong>
              {t.sentAfter}
            </Text>
          </Stack>
          <Button
            ref={backToLoginButton}
            large
            label={t.backToLogin}
            onPress={() => navigation.popTo('Login', flow.loginParams())}
          />
        </>
      ) : (
        <>
          <Stack gap="xs">
            <Text tone="muted">
              {t.willSendBefore}
              <Strong>{identifier || t.yourChannel(shared.channel[channel])}</Strong>
              {t.willSendAfter}
            </Text>
            <Text tone="muted">
              {shared.workspaceLine}
              <Strong>{workspace.trim() || t.autoDetect}</Strong>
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
            label={t.workspace}
            placeholder={t.workspacePlaceholder}
            value={workspace}
            onChangeText={flow.setWorkspace}
            autoCapitalize="characters"
            autoCorrect={false}
            returnKeyType="send"
            editable={!busy}
            onSubmit={() => void flow.sendCode()}
          />
          <Button large label={t.send} busy={busy} disabled={!isValid} onPress={() => void flow.sendCode()} />
          <Outcome error={error} />
        </>
      )}
    </FormScreen>
  );
}
