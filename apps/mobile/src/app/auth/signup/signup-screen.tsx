import { isValidEmail, useTexts } from '@brivel/core';
import { Button, FormScreen, Stack } from '@brivel/ui';
import { useEffect } from 'react';
import type { AuthScreenProps } from '../auth-routes';
import { CardHeader, LinkLine, Outcome, PoweredBy } from '../frame/card-parts';
import { leaveScreen } from '../frame/leave-screen';
import { LoginBackground } from '../frame/login-background';
import { useBackButton } from '../frame/use-back-button';
import { useFlow } from '../../flows/use-flow';
import { EmailCodeField, EmailField, NewPasswordField } from './signup-fields';
import { createSignupFlow } from './signup-flow';
import { signupTexts } from './signup-texts';

export function SignupScreen({ navigation }: AuthScreenProps<'Signup'>) {
  const t = useTexts(signupTexts);
  const [flow, { step, email, code, password, busy, error, message }] = useFlow(() =>
    createSignupFlow({
      toLogin: (params) => navigation.popTo('Login', params),
      toNewBusiness: (unknownEmail) => navigation.navigate('NewBusinessSignup', { email: unknownEmail }),
      leave: () => leaveScreen(navigation),
    }),
  );
  useEffect(() => flow.close, [flow]);
  useBackButton(flow.back);

  const leads = { email: t.joinEmailLead, otp: t.codeLead(email.trim()), password: t.joinPasswordLead };
  const completeSignup = () => void flow.completeSignup();
  function sendCode() {
    if (isValidEmail(email)) void flow.sendCode();
  }

  return (
    <FormScreen background={<LoginBackground />}>
      <CardHeader back={{ onPress: flow.back }} title={t.joinTitle} lead={leads[step]} />
      {step === 'email' && (
        <>
          <EmailField
            label={t.email}
            placeholder={t.emailPlaceholder}
            value={email}
            onChangeText={flow.setEmail}
            editable={!busy}
            onSubmit={sendCode}
          />
          <Button large label={t.sendCode} busy={busy} disabled={!isValidEmail(email)} onPress={sendCode} />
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
          <Button large label={t.verifyCode} busy={busy} onPress={flow.verifyCode} />
        </>
      )}
      {step === 'password' && (
        <>
          <NewPasswordField
            autoFocus
            label={t.newPassword}
            value={password}
            onChangeText={flow.setPassword}
            editable={!busy}
            onSubmit={completeSignup}
          />
          <Button large label={t.completeSignup} busy={busy} onPress={completeSignup} />
        </>
      )}
      <Outcome error={error} message={message} />
      <Stack gap="none">
        {step === 'otp' && (
          <LinkLine text={t.noCode} link={t.resend} disabled={busy} onPress={() => void flow.resendCode()} />
        )}
        <LinkLine text={t.haveAccount} link={t.signIn} onPress={flow.signIn} />
        <LinkLine
          text={t.openingBusiness}
          link={t.createAWorkspace}
          onPress={() => navigation.navigate('NewBusinessSignup')}
        />
      </Stack>
      <PoweredBy />
    </FormScreen>
  );
}
