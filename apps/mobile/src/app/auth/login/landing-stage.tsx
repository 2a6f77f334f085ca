import { tell } from '@brivel/core';
import { Button, Divider, Row, Stack, Text } from '@brivel/ui';
import { StyleSheet, View } from 'react-native';
import { AccountField } from '../account/account-field';
import { describeAccount } from '../account/identity';
import { CardHeader } from '../frame/card-header';
import { LinkLine } from '../frame/link-line';
import { Outcome } from '../frame/outcome';
import { isGoogleSignInOffered } from '../google/google-sign-in';
import type { LoginStageProps } from './login-flow';
import { loginTexts } from './login-texts';

export function LandingStage({ flow, state, onNewBusiness }: LoginStageProps & { readonly onNewBusiness: () => void }) {
  const { type, isValid } = describeAccount(state.account);
  const isBusy = state.busy !== null;

  function next() {
    if (isValid) void flow.next();
  }

  const explainPin = () =>
    void tell(
      'PIN login',
      'Enter your email or mobile number and tap Next. On the next screen, choose PIN to sign in with your 6-digit cashier PIN.',
    );

  return (
    <>
      <CardHeader title="Welcome User" lead="Enter your email or US mobile number to continue" />
      <View>
        {type === 'mobile' && (
          <Row gap="xs" style={styles.country}>
            <Text variant="caption" tone="muted">
              Country
            </Text>
            <Text variant="label">USA (+1)</Text>
          </Row>
        )}
        <AccountField
          value={state.account}
          onChangeText={flow.setAccount}
          prefix={type === 'mobile' ? '+1' : undefined}
          suffix={loginTexts.glyph[type]}
          returnKeyType="go"
          editable={!isBusy}
          onSubmit={next}
        />
      </View>
      <Button large label="Next" busy={state.busy === 'lookup'} disabled={isBusy || !isValid} onPress={next} />
      {isGoogleSignInOffered() && (
        <>
          <Divider label="or" />
          <Button
            variant="secondary"
            label="Continue with Google"
            busy={state.busy === 'google'}
            disabled={isBusy}
            onPress={() => void flow.signInWithGoogle()}
          />
        </>
      )}
      <Outcome error={state.error} message={state.message} />
      <Stack gap="none" style={styles.links}>
        <LinkLine text="Login with" link="Pin" onPress={explainPin} />
        <LinkLine text="New business?" link="Create workspace" onPress={onNewBusiness} />
      </Stack>
    </>
  );
}

const styles = StyleSheet.create({
  // On the label's line, so that the field doesn't jump at the first digit.
  country: { position: 'absolute', top: 0, right: 0 },
  links: { marginVertical: -12 },
});
