import { useTexts } from '@brivel/core';
import { device } from '@brivel/device';
import { Button, Divider, Row, Stack, Text } from '@brivel/ui';
import { StyleSheet, View } from 'react-native';
import { AccountField } from '../account/account-field';
import { describeAccount } from '../account/identity';
import { CardHeader, LinkLine, Outcome } from '../frame/card-parts';
import { isGoogleSignInOffered } from '../google/google-sign-in';
import { googleTexts } from '../google/google-texts';
import type { LoginStageProps } from './login-flow';
import { loginTexts } from './login-texts';

export function LandingStage({ flow, state, onNewBusiness }: LoginStageProps & { readonly onNewBusiness: () => void }) {
  const t = useTexts(loginTexts);
  const google = useTexts(googleTexts);
  const { type, isValid } = describeAccount(state.account);
  const isBusy = state.busy !== null;

  function next() {
    if (isValid) void flow.next();
  }

  function explainPin() {
    const buttons = [{ text: t.ok, answer: 'ok' }];
    void device.dialogs.show({ title: t.pinHelpTitle, message: t.pinHelp, buttons, dismissAnswer: 'ok' });
  }

  return (
    <>
      <CardHeader title={t.welcome} lead={t.welcomeLead} />
      <View>
        {type === 'mobile' && (
          <Row gap="xs" style={styles.country}>
            <Text variant="caption" tone="muted">
              {t.country}
            </Text>
            <Text variant="label">{t.usa}</Text>
          </Row>
        )}
        <AccountField
          value={state.account}
          onChangeText={flow.setAccount}
          prefix={type === 'mobile' ? '+1' : undefined}
          suffix={t.glyph[type]}
          returnKeyType="go"
          editable={!isBusy}
          onSubmit={next}
        />
      </View>
      <Button large label={t.next} busy={state.busy === 'lookup'} disabled={isBusy || !isValid} onPress={next} />
      {isGoogleSignInOffered() && (
        <>
          <Divider label={t.or} />
          <Button
            variant="secondary"
            label={google.button}
            busy={state.busy === 'google'}
            disabled={isBusy}
            onPress={() => void flow.signInWithGoogle()}
          />
        </>
      )}
      <Outcome error={state.error} message={state.message} />
      <Stack gap="none" style={styles.links}>
        <LinkLine text={t.loginWith} link={t.pinLink} onPress={explainPin} />
        <LinkLine text={t.newBusiness} link={t.createWorkspace} onPress={onNewBusiness} />
      </Stack>
    </>
  );
}

const styles = StyleSheet.create({
  // On the label's line, so that the field doesn't jump at the first digit.
  country: { position: 'absolute', top: 0, right: 0 },
  links: { marginVertical: -12 },
});
