import { Button, Icon, Notice, PinField, Row, Spinner, Stack, Text, useLayout } from '@brivel/ui';
import { useEffect } from 'react';
import { useFlow } from '../../common';
import type { AuthScreenProps } from '../auth-screen-props';
import { leaveScreen } from '../frame/leave-screen';
import { PublicPage } from '../frame/public-page';
import { useBackButton } from '../frame/use-back-button';
import { ContactStep } from './contact-step';
import { cooldownSeconds, createDemoAccessFlow, type DemoStepProps } from './demo-access-flow';

export function DemoAccessScreen({ navigation }: AuthScreenProps<'DemoAccess'>) {
  const [flow, state] = useFlow(createDemoAccessFlow);
  useBackButton(() => leaveScreen(navigation));
  useEffect(() => flow.close, [flow]);

  return (
    <PublicPage tab="demo" hero={<DemoHero />} extras={<Guarantees />}>
      {state.step === 'contact' && (
        <>
          <StepHeader step={1} title="Start your demo" />
          <ContactStep flow={flow} state={state} />
        </>
      )}
      {state.step === 'otp' && <CodeStep flow={flow} state={state} />}
      {state.step === 'provisioning' && <ProvisioningStep flow={flow} state={state} />}
    </PublicPage>
  );
}

function DemoHero() {
  const { isWide } = useLayout();
  return (
    <Stack gap={isWide ? 'sm' : 'xs'}>
      <Text variant="eyebrow" tone="primary">
        LIVE PRODUCT DEMO
      </Text>
      <Text variant={isWide ? 'display' : 'title'} role="heading" aria-level={1}>
        Try the real Brivel POS
      </Text>
      <Text tone="muted">Explore Brivel with sample data, then create your own account when you’re ready.</Text>
    </Stack>
  );
}

function Guarantees() {
  return (
    <Stack gap="sm" role="list" aria-label="Demo guarantees">
      {['Private workspace', 'No card required', 'No real payments or RLD'].map((point) => (
        <Row key={point} role="listitem">
          <Icon name="success" tone="success" size={20} />
          <Text>{point}</Text>
        </Row>
      ))}
    </Stack>
  );
}

function StepHeader({ step, title, lead }: { readonly step: number; readonly title: string; readonly lead?: string }) {
  return (
    <Stack gap="xs">
      <Text variant="eyebrow" tone="muted">
        {`STEP ${step} OF 3`}
      </Text>
      <Text variant="heading">{title}</Text>
      {lead ? <Text tone="muted">{lead}</Text> : null}
    </Stack>
  );
}

function CodeStep({ flow, state }: DemoStepProps) {
  useEffect(() => flow.runCooldownClock(), [flow]);
  const cooldown = cooldownSeconds(state);
  const verify = () => void flow.verify();
  return (
    <>
      <StepHeader
        step={2}
        title="Check your email"
        lead={`Enter the six-digit access code sent to ${state.challenge?.maskedEmail ?? ''}.`}
      />
      <PinField
        kind="code"
        label="Six-digit demo access code"
        hideLabel
        autoFocus
        value={state.code}
        onChangeText={flow.setCode}
        returnKeyType="go"
        onSubmit={verify}
      />
      <Notice kind="error" message={state.message} />
      <Button large label="Verify and open demo" busy={state.busy} onPress={verify} />
      <Row justify="space-between" wrap>
        <Button variant="quiet" label="Different email" disabled={state.busy} onPress={flow.changeEmail} />
        <Button
          variant="quiet"
          label={cooldown > 0 ? `Resend in ${cooldown}s` : 'Resend code'}
          disabled={state.busy || cooldown > 0}
          onPress={() => void flow.resend()}
        />
      </Row>
    </>
  );
}

function ProvisioningStep({ flow, state }: DemoStepProps) {
  return (
    <>
      <StepHeader
        step={3}
        title="Preparing your demo"
        lead="Opening your private demo. Test sales stay on this device; nothing is sent to RLD."
      />
      <Notice kind="error" message={state.message} />
      {state.busy ? <Spinner large /> : <Button large label="Start again" onPress={flow.startAgain} />}
    </>
  );
}
