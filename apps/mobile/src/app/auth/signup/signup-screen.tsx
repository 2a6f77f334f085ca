import { isValidEmail } from '@brivel/core';
import { Button, FormScreen, Stack } from '@brivel/ui';
import { useEffect } from 'react';
import { useFlow } from '../../common';
import type { AuthScreenProps } from '../auth-screen-props';
import { CardHeader } from '../frame/card-header';
import { leaveScreen } from '../frame/leave-screen';
import { LinkLine } from '../frame/link-line';
import { LoginBackground } from '../frame/login-background';
import { Outcome } from '../frame/outcome';
import { PoweredBy } from '../frame/powered-by';
import { useBackButton } from '../frame/use-back-button';
import { EmailCodeField, EmailField, NewPasswordField } from './signup-fields';
import { createSignupFlow } from './signup-flow';
import { signupTexts } from './signup-texts';

export function SignupScreen({ navigation }: AuthScreenProps<'Signup'>) {
  const [flow, { step, email, code, password, busy, error, message }] = useFlow(() =>
    createSignupFlow({
      toLogin: (params) => navigation.popTo('Login', params),
      toNewBusiness: (unknownEmail) => navigation.navigate('NewBusinessSignup', { email: unknownEmail }),
      leave: () => leaveScreen(navigation),
    }),
  );
  useEffect(() => flow.close, [flow]);
  useBackButton(flow.back);

  const leads = {
    email: 'Enter your email to receive a verification code',
    otp: signupTexts.codeLead(email.trim()),
    password: 'Set your password to finish signing up',
  };
  const completeSignup = () => void flow.completeSignup();
  function sendCode() {
    if (isValidEmail(email)) void flow.sendCode();
  }

  return (
    <FormScreen background={<LoginBackground />}>
      <CardHeader back={{ onPress: flow.back }} title="Create workspace" lead={leads[step]} />
      {step === 'email' && (
        <>
          <EmailField
            label="Email"
            placeholder="you@example.com"
            value={email}
            onChangeText={flow.setEmail}
            editable={!busy}
            onSubmit={sendCode}
          />
          <Button large label="Send Code" busy={busy} disabled={!isValidEmail(email)} onPress={sendCode} />
        </>
      )}
      {step === 'otp' && (
        <>
          <EmailCodeField
            value={code}
            onChangeText={flow.setCode}
            returnKeyType="go"
            editable={!busy}
            onSubmit={flow.verifyCode}
          />
          <Button large label="Verify Code" busy={busy} onPress={flow.verifyCode} />
        </>
      )}
      {step === 'password' && (
        <>
          <NewPasswordField
            autoFocus
            label="New Password"
            value={password}
            onChangeText={flow.setPassword}
            editable={!busy}
            onSubmit={completeSignup}
          />
          <Button large label="Complete Signup" busy={busy} onPress={completeSignup} />
        </>
      )}
      <Outcome error={error} message={message} />
      <Stack gap="none">
        {step === 'otp' && (
          <LinkLine text="Didn't get a code?" link="Resend" disabled={busy} onPress={() => void flow.resendCode()} />
        )}
        <LinkLine text="Already have an account?" link="Sign in" onPress={flow.signIn} />
        <LinkLine
          text="Opening a business?"
          link="Create a workspace"
          onPress={() => navigation.navigate('NewBusinessSignup')}
        />
      </Stack>
      <PoweredBy />
    </FormScreen>
  );
}
