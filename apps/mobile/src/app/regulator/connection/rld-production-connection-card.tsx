import { buildSettings } from '@brivel/core';
import type { RldTransitionStatus } from '@brivel/records';
import { createRldConnection, createRldOrderLookup, type RldOrderLookup } from '@brivel/regulator';
import {
  NM_RLD_SECRET_WARNING,
  RLD_PRODUCTION_CONNECTION_COPY as COPY,
  rldProductionConnectionViewState,
} from '@brivel/sale-rules';
import {
  Badge,
  Card,
  Divider,
  LinkButton,
  Notice,
  Row,
  space,
  Spinner,
  Stack,
  Text,
  ThemeScope,
  useLayout,
} from '@brivel/ui';
import { useLayoutEffect } from 'react';
import { StyleSheet } from 'react-native';
import { openLink, useFlowInstance, useLatest, useRunningFlow } from '../../common';
import { ActivationSection } from './activation-section';
import { ActionButton, CardSection, ErrorText, Mark, type SectionProps } from './card-blocks';
import { LicenseSection } from './license-section';
import { OrderLookupSection } from './order-lookup-section';
import { ReadinessSection } from './readiness-section';
import { REGULATOR_THEME } from './regulator-theme';
import { RldProductionSetupForm } from './rld-production-setup-form';
import { ConnectionSummary, TransitionSummary } from './summaries';
import { ValidatorsSection } from './validators-section';

export interface RldProductionConnectionCardProps {
  readonly storeId: number;
  /** Shown until the card has read its own, and again whenever the host gives another. */
  readonly initialStatus?: RldTransitionStatus | null;
  /** After a completed setup, and after a cutover. */
  readonly onConnected?: (status: RldTransitionStatus) => void | Promise<void>;
}

/** Connects one store to the state's system and cuts it over. Nothing of it outlasts a change of store. */
export function RldProductionConnectionCard(props: RldProductionConnectionCardProps) {
  return (
    <ThemeScope theme={REGULATOR_THEME}>
      <StoreCard key={props.storeId} {...props} />
    </ThemeScope>
  );
}

function StoreCard({ storeId, initialStatus = null, onConnected }: RldProductionConnectionCardProps) {
  const host = useLatest(onConnected);
  const [card, state] = useRunningFlow(() =>
    createRldConnection({ storeId, initialStatus, onConnected: (status) => host()?.(status) }),
  );
  const lookup = useFlowInstance(() => createRldOrderLookup(storeId));
  useLayoutEffect(() => card.takeStatus(initialStatus), [card, initialStatus]);

  const { isTablet } = useLayout();
  const { connected, statusLabel } = rldProductionConnectionViewState(state.status, state.loading);
  return (
    <Card
      role="group"
      aria-label={COPY.title}
      style={[styles.card, isTablet && styles.roomy, connected && styles.connected]}
    >
      <Row gap="md">
        <Mark text="NM" />
        <Stack grow gap="none">
          <Text variant="label" tone="primary">
            {COPY.eyebrow}
          </Text>
          <Text variant={isTablet ? 'heading' : 'subheading'} aria-level={3}>
            {COPY.title}
          </Text>
        </Stack>
      </Row>
      <Text tone="muted">{COPY.description}</Text>
      <Row role="status">
        <Badge label={`● ${statusLabel}`} tone={connected ? 'success' : 'warning'} />
      </Row>
      {state.loading && <Spinner />}
      <ErrorText message={state.statusError} />
      <ErrorText message={state.actionError} />
      {!state.loading && <Sections storeId={storeId} card={card} state={state} lookup={lookup} />}
      <CardFooter />
    </Card>
  );
}

interface SectionsProps extends SectionProps {
  readonly storeId: number;
  readonly lookup: RldOrderLookup;
}

function Sections({ storeId, lookup, ...section }: SectionsProps) {
  const { card, state } = section;
  const { status, readiness, formOpen } = state;
  const view = rldProductionConnectionViewState(status);
  const isUnknown = status?.licenseProfile?.verificationStatus === 'UNKNOWN';
  return (
    <>
      {view.canSelfConfigure && (isUnknown || !status?.licenseProfile) && <LicenseSection {...section} />}
      {!isUnknown && <TransitionSummary status={status} />}
      {view.connected && status && (
        <>
          <ConnectionSummary status={status} check={state.connectionCheck} />
          {readiness && <ReadinessSection {...section} readiness={readiness} />}
          {!readiness && state.readinessFailed && (
            <CardSection title={COPY.readinessTitle} text={COPY.readinessError}>
              <ActionButton variant="ghost" label={COPY.refreshReadiness} onPress={card.loadCutoverChecks} />
            </CardSection>
          )}
          {view.canSelfConfigure && state.mappings.length > 0 && <ValidatorsSection {...section} />}
          {view.canSelfConfigure && readiness && <ActivationSection {...section} />}
          <OrderLookupSection lookup={lookup} />
        </>
      )}
      {!formOpen && !isUnknown && (
        <CardSection title={view.actionTitle} text={view.actionDescription}>
          {view.canSelfConfigure ? (
            <ActionButton label={view.actionLabel} onPress={card.openForm} />
          ) : (
            <Notice kind="warning" message={COPY.adminRequired} />
          )}
        </CardSection>
      )}
      {formOpen && status && (
        <RldProductionSetupForm
          storeId={storeId}
          submitLabel={view.submitLabel}
          onCancel={card.closeForm}
          onConnected={card.finishSetup}
        />
      )}
    </>
  );
}

function CardFooter() {
  const guidance = buildSettings.NM_RLD_TRANSITION_URL;
  const contact = buildSettings.NM_RLD_CONTACT_EMAIL;
  return (
    <Stack gap="md">
      <Divider />
      <Text variant="caption" tone="muted">
        {NM_RLD_SECRET_WARNING}
      </Text>
      {guidance || contact ? (
        <Row wrap gap="lg">
          {guidance ? <LinkButton external label={COPY.setupGuidance} onPress={() => openLink(guidance)} /> : null}
          {contact ? (
            <LinkButton external label={COPY.contactRld} onPress={() => openLink(`mailto:${contact}`, contact)} />
          ) : null}
        </Row>
      ) : null}
    </Stack>
  );
}

const styles = StyleSheet.create({
  card: { gap: space.lg, padding: space.md, borderColor: REGULATOR_THEME.warning },
  roomy: { padding: space.xl },
  connected: { borderColor: REGULATOR_THEME.success },
});
