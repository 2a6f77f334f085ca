import { buildSettings, useTexts } from '@brivel/core';
import { Button, Icon, Notice, PinField, Row, Spinner, Stack, Text, useLayout } from '@brivel/ui';
import { useEffect } from 'react';
import type { AuthScreenProps } from '../auth-routes';
import { authTexts } from '../auth-texts';
import { leaveScreen } from '../frame/leave-screen';
import { PublicPage } from '../frame/public-page';
import { useBackButton } from '../frame/use-back-button';
import { useFlow } from '../../flows/use-flow';
import { ContactStep } from './contact-step';
import { cooldownSeconds, createDemoAccessFlow, type DemoStepProps } from './demo-access-flow';
import { demoAccessTexts } from './demo-access-texts';

export function DemoAccessScreen({ navigation }: AuthScreenProps<'DemoAccess'>) {
  const t = useTexts(demoAccessTexts);
  const [flow, state] = useFlow(createDemoAccessFlow);
  useBackButton(() => leaveScreen(navigation));

  // The form needs the service; the demo address doesn't.
  const skipForm = () => navigation.popTo('Login', { username: buildSettings.LOCAL_DEMO_EMAIL });
  const extras = (
    <Stack gap="xl">
      <Guarantees />
      <Button variant="secondary" icon="store" label={t.skipForm} disabled={state.busy} onPress={skipForm} />
    </Stack>
  );

  return (
    <PublicPage tab="demo" hero={<DemoHero />} extras={extras}>
      {state.step === 'contact' && (
        <>
          <StepHeader step={1} title={t.contactTitle} />
          <ContactStep flow={flow} state={state} />
        </>
      )}
      {state.step === 'otp' && <CodeStep flow={flow} state={state} />}
      {state.step === 'provisioning' && <ProvisioningStep flow={flow} state={state} />}
    </PublicPage>
  );
}

function DemoHero() {
  const t = useTexts(demoAccessTexts);
  const shared = useTexts(authTexts);
  const { isWide } = useLayout();
  return (
    <Stack gap={isWide ? 'sm' : 'xs'}>
      <Text variant="eyebrow" tone="primary">
        {shared.liveDemo}
      </Text>
      <Text variant={isWide ? 'display' : 'title'} role="heading" aria-level={1}>
        {t.title}
      </Text>
      <Text tone="muted">{t.lead}</Text>
    </Stack>
  );
}

function Guarantees() {
  const t = useTexts(demoAccessTexts);
  return (
    <Stack gap="sm" role="list" aria-label={t.guarantees}>
      {[t.privateWorkspace, t.noCard, t.nothingReal].map((point) => (
        <Row key={point} role="listitem">
          <Icon name="success" tone="success" size={20} />
          <Text>{point}</Text>
        </Row>
      ))}
    </Stack>
  );
}

function StepHeader({ step, title, lead }: { readonly step: number; readonly title: string; readonly lead?: string }) {
  const t = useTexts(demoAccessTexts);
  return (
    <Stack gap="xs">
      <Text variant="eyebrow" tone="muted">
        {t.step(step)}
      </Text>
      <Text variant="heading">{title}</Text>
      {lead ? <Text tone="muted">{lead}</Text> : null}
    </Stack>
  );
}

function CodeStep({ flow, state }: DemoStepProps) {
  const t = useTexts(demoAccessTexts);
  useEffect(() => flow.runCooldownClock(), [flow]);
  const cooldown = cooldownSeconds(state);
  const verify = () => void flow.verify();
  return (
    <>
      <StepHeader step={2} title={t.codeTitle} lead={t.codeLead(state.challenge?.maskedEmail ?? '')} />
      <PinField
        kind="code"
        label={t.code}
        hideLabel
        autoFocus
        value={state.code}
        onChangeText={flow.setCode}
        returnKeyType="go"
        onSubmit={verify}
      />
      <Notice kind="error" message={state.message} />
      <Button large label={t.verify} busy={state.busy} onPress={verify} />
      <Row justify="space-between" wrap>
        <Button variant="quiet" label={t.differentEmail} disabled={state.busy} onPress={flow.changeEmail} />
        <Button
          variant="quiet"
          label={cooldown > 0 ? t.resendIn(cooldown) : t.resend}
          disabled={state.busy || cooldown > 0}
          onPress={() => void flow.resend()}
        />
      </Row>
    </>
  );
}

function ProvisioningStep({ flow, state }: DemoStepProps) {
  const t = useTexts(demoAccessTexts);
  return (
    <>
      <StepHeader step={3} title={t.preparingTitle} lead={t.preparingLead} />
      <Notice kind="error" message={state.message} />
      {state.busy ? <Spinner large /> : <Button large label={t.startAgain} onPress={flow.startAgain} />}
    </>
  );
}
