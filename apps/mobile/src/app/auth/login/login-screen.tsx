import { apiRuntimeConfig, hasServiceAddress } from '@brivel/core';
import { Stack, useLayout } from '@brivel/ui';
import { useEffect } from 'react';
import { useFlow } from '../../common';
import type { AuthScreenProps } from '../auth-screen-props';
import { PoweredBy } from '../frame/powered-by';
import { PublicPage } from '../frame/public-page';
import { useBackButton } from '../frame/use-back-button';
import { OverlayPermissionPrompt } from '../overlay-permission';
import { CredentialsStage } from './credentials-stage';
import { DemoInvitation, DemoPicker, SampleBusinesses } from './demo-entrances';
import { LandingStage } from './landing-stage';
import { createLoginFlow } from './login-flow';
import { LoginHero } from './login-hero';

export function LoginScreen({ navigation, route: { params } }: AuthScreenProps<'Login'>) {
  const [flow, state] = useFlow(() => createLoginFlow(params));
  useEffect(() => flow.open(params), [flow, params]);

  const { isTablet } = useLayout();
  const isLanding = state.stage === 'landing';
  useBackButton(isLanding ? null : flow.back);

  const forgotPassword = () =>
    navigation.navigate('ForgotPassword', { tenantSlug: state.workspace, username: state.account.trim() });

  // On a phone the keyboard is open by now and needs the room.
  const hero = (isLanding || isTablet) && <LoginHero />;
  // The live demo asks the demo service for a code or, where there is none, the service.
  const hasLiveDemo = hasServiceAddress() || apiRuntimeConfig.demoBaseUrl !== '';
  const demos = (
    <Stack>
      {!hasServiceAddress() && <SampleBusinesses flow={flow} state={state} />}
      {hasLiveDemo && <DemoInvitation onPress={() => navigation.navigate('DemoAccess')} />}
    </Stack>
  );

  return (
    <PublicPage
      tab={isLanding && hasLiveDemo ? 'home' : null}
      hero={hero}
      extras={isLanding && demos}
      steady={state.stage === 'credentials'}
    >
      {isLanding && (
        <LandingStage flow={flow} state={state} onNewBusiness={() => navigation.navigate('NewBusinessSignup')} />
      )}
      {state.stage === 'credentials' && (
        <CredentialsStage flow={flow} state={state} onForgotPassword={forgotPassword} />
      )}
      {state.stage === 'demoBusiness' && <DemoPicker flow={flow} state={state} />}
      <OverlayPermissionPrompt mode="postPin" compact />
      <PoweredBy />
    </PublicPage>
  );
}
