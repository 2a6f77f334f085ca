import { isValidEmail } from '@brivel/core';
import { BusyState, Button, FormScreen } from '@brivel/ui';
import { useEffect, useRef } from 'react';
import type { TextInput } from 'react-native';
import { useFlow } from '../../common';
import type { AuthScreenProps } from '../auth-screen-props';
import { CardHeader } from '../frame/card-header';
import { leaveScreen } from '../frame/leave-screen';
import { LinkLine } from '../frame/link-line';
import { LoginBackground } from '../frame/login-background';
import { Outcome } from '../frame/outcome';
import { useBackButton } from '../frame/use-back-button';
import { ApprovalView } from './approval-view';
import { createNewBusinessFlow } from './new-business-flow';
import { EmailCodeField, EmailField, NewPasswordField } from './signup-fields';
import { signupLoginHandoff } from './signup-rules';
import { signupTexts } from './signup-texts';

export function NewBusinessSignupScreen({ navigation, route }: AuthScreenProps<'NewBusinessSignup'>) {
  const offeredEmail = route.params?.email;
  const [flow, state] = useFlow(() => createNewBusinessFlow(offeredEmail));
  useEffect(() => flow.open(offeredEmail), [flow, offeredEmail]);

  const passwordInput = useRef<TextInput>(null);
  const { step, email, receipt, busy, error } = state;
  const back = step === 'otp' && !receipt ? flow.backToEmail : () => leaveScreen(navigation);
  useBackButton(back);

  const signIn = () => navigation.popTo('Login', signupLoginHandoff(email, receipt));
  const createWorkspace = () => void flow.createWorkspace();
  function sendCode() {
    if (isValidEmail(email)) void flow.sendCode();
  }

  if (state.loading || receipt) {
    return (
      <FormScreen background={<LoginBackground />}>
        {receipt && !state.loading ? (
          <ApprovalView
            receipt={receipt}
            email={email.trim()}
            busy={busy}
            error={error}
            onCheck={() => void flow.checkStatus()}
            onSignIn={signIn}
            onStartOver={() => void flow.startOver()}
          />
        ) : (
          <BusyState message="Checking signup status" />
        )}
      </FormScreen>
    );
  }

  return (
    <FormScreen background={<LoginBackground />}>
      <CardHeader
        back={{ onPress: back }}
        title="New business"
        lead={
          step === 'email' ? 'Create a workspace and set the first admin password.' : signupTexts.codeLead(email.trim())
        }
      />
      {step === 'email' ? (
        <>
          <EmailField
            label="Business email"
            placeholder="owner@yourbusiness.com"
            value={email}
            onChangeText={flow.setEmail}
            editable={!busy}
            onSubmit={sendCode}
          />
          <Button large label="Send Code" busy={busy} disabled={!isValidEmail(email)} onPress={sendCode} />
        </>
      ) : (
        <>
          <EmailCodeField
            value={state.code}
            onChangeText={flow.setCode}
            returnKeyType="next"
            editable={!busy}
            onSubmit={() => passwordInput.current?.focus()}
          />
          <NewPasswordField
            ref={passwordInput}
            label="Password"
            value={state.password}
            onChangeText={flow.setPassword}
            editable={!busy}
            onSubmit={createWorkspace}
          />
          <Button large label="Create Workspace" busy={busy} onPress={createWorkspace} />
        </>
      )}
      <Outcome error={error} message={state.message} />
      <LinkLine text="Already have a workspace?" link="Sign in" onPress={signIn} />
    </FormScreen>
  );
}
