import { useActiveCashierSession, useAuthStore } from '@brivel/core';
import { SCALE_MODELS, scaleModelFacts } from '@brivel/peripherals';
import {
  BusyState,
  Button,
  Card,
  ChoiceGroup,
  EmptyState,
  Row,
  Screen,
  Stack,
  Text,
  TextField,
  useLayout,
} from '@brivel/ui';
import type { ComponentProps } from 'react';
import { ABOVE_TAB_BAR, useAppNavigation, useRunningFlow, type SettingsRoutes } from '../../common';
import { GuidedScaleSetup } from './guided-scale-setup';
import { AddressField, NameField, ScaleNotice, StableOnlySwitch, type ScaleFieldProps } from './scale-fields';
import { canReachForScale, createScaleSettingsFlow } from './scale-settings-flow';

const MODELS = SCALE_MODELS.map(({ id, name }) => ({ value: id, label: name }));
const GROWS = { flex: 1 };
const PORT_WIDTH = { width: 96 };

export function ScaleSettingsScreen() {
  const storeId = useAuthStore((account) => account.storeId);
  const { stationId } = useActiveCashierSession();
  return storeId && stationId ? (
    <RegisterScale key={`${storeId}:${stationId}`} storeId={storeId} stationId={stationId} />
  ) : (
    <Page>
      <EmptyState icon="scale" title="Select a store and register before configuring a scale." />
    </Page>
  );
}

function Page(props: Pick<ComponentProps<typeof Screen>, 'footer' | 'children'>) {
  const navigation = useAppNavigation<SettingsRoutes>();
  return <Screen title="Network Scale" edges={ABOVE_TAB_BAR} onBack={() => navigation.goBack()} {...props} />;
}

function RegisterScale({ storeId, stationId }: { readonly storeId: number; readonly stationId: number }) {
  const [flow, state] = useRunningFlow(() => createScaleSettingsFlow(storeId, stationId));
  const { config, busy } = state;
  if (!config) {
    return (
      <Page>
        <BusyState />
      </Page>
    );
  }

  const disabled = !canReachForScale(state);
  // In the footer, so that an answer is seen without scrolling, and above the buttons, so that they stand still.
  const actions = (
    <Stack gap="sm">
      <ScaleNotice state={state} />
      <Row>
        <Button
          large
          style={GROWS}
          label={busy ? 'Working…' : 'Save'}
          disabled={disabled}
          onPress={() => void flow.save()}
        />
        <Button
          large
          style={GROWS}
          variant="secondary"
          label="Test scale"
          disabled={disabled}
          onPress={() => void flow.test()}
        />
      </Row>
    </Stack>
  );
  return (
    <Page footer={actions}>
      <GuidedScaleSetup flow={flow} config={config} state={state} />
      <ScaleForm flow={flow} config={config} />
      <Row>
        <Button variant="danger" icon="trash" label="Delete scale" disabled={busy} onPress={() => void flow.remove()} />
      </Row>
    </Page>
  );
}

function ScaleForm(fields: ScaleFieldProps) {
  const { flow, config } = fields;
  const { requirement } = scaleModelFacts(config.model);
  const { isTablet } = useLayout();
  return (
    <Card>
      <NameField {...fields} />
      <Stack gap="sm">
        <Text variant="label">Model</Text>
        <ChoiceGroup
          aria-label="Model"
          columns={isTablet ? 2 : 1}
          options={MODELS}
          value={config.model}
          onChange={flow.chooseModel}
        />
      </Stack>
      <Row gap="md" align="flex-start">
        <Stack style={GROWS}>
          <AddressField {...fields} />
        </Stack>
        <TextField label="Port" readOnly value={String(config.port)} style={PORT_WIDTH} />
      </Row>
      {requirement && (
        <Text variant="caption" tone="muted">
          {requirement}
        </Text>
      )}
      <StableOnlySwitch {...fields} />
    </Card>
  );
}
