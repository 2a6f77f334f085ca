import { useAuthStore } from '@brivel/core';
import { isScannerSetupComplete, scannerSetupCompletedKey } from '@brivel/peripherals';
import { BusyState, Button, Card, Notice, Row, Screen, Stack, Text } from '@brivel/ui';
import { useEffect } from 'react';
import { ABOVE_TAB_BAR, useAppNavigation, useFlow, type SettingsRoutes } from '../../common';
import { CameraTest, ManualTest, WedgeTest } from './bench-tests';
import { FirstTimeCard } from './first-time-card';
import { GuidedScannerSetup } from './guided-scanner-setup';
import { createScannerSetupFlow } from './scanner-setup-flow';
import { DESKTOP_HANDOFF, INVENTORY_NOTE, platformRows, SCANNING_OVERVIEW, SETUP_CHECKLIST } from './scanner-texts';
import { TroubleshootingCard } from './troubleshooting-card';

export function ScannersScreen() {
  const navigation = useAppNavigation<SettingsRoutes>();
  const completedKey = useAuthStore((account) => scannerSetupCompletedKey(account.storeId, 'android'));
  const [flow, state] = useFlow(createScannerSetupFlow);
  useEffect(() => flow.load(completedKey), [flow, completedKey]);
  const isComplete = isScannerSetupComplete(state);

  return (
    <Screen title="Scanners" edges={ABOVE_TAB_BAR} onBack={() => navigation.goBack()}>
      <TroubleshootingCard onOpenGuide={flow.openGuide} />
      {!state.loaded && <BusyState message="Checking scanner setup…" />}
      {state.loaded && !isComplete && <FirstTimeCard onBegin={flow.openGuide} />}
      {state.loaded && isComplete && <ScannerBench onOpenGuide={flow.openGuide} />}
      <GuidedScannerSetup flow={flow} state={state} onComplete={() => void flow.finish(completedKey)} />
    </Screen>
  );
}

function ScannerBench({ onOpenGuide }: { readonly onOpenGuide: () => void }) {
  return (
    <>
      <Text tone="muted">{SCANNING_OVERVIEW}</Text>
      <Card title="Scanner setup">
        <Text tone="muted">Reconnect, change the connection, or test a real scan.</Text>
        <Row>
          <Button icon="scanner" label="Run guided setup" onPress={onOpenGuide} />
        </Row>
      </Card>
      <Card title="Platform support">
        <Stack gap="xs">
          {platformRows.map((row) => (
            <Text key={row}>{`- ${row}`}</Text>
          ))}
        </Stack>
      </Card>
      <Card title="BSD-40U setup checklist">
        {SETUP_CHECKLIST.map((paragraph) => (
          <Text key={paragraph}>{paragraph}</Text>
        ))}
        <Notice message={INVENTORY_NOTE} />
      </Card>
      <CameraTest />
      <ManualTest />
      <WedgeTest />
      <Card title="Desktop handoff">
        <Text tone="muted">{DESKTOP_HANDOFF}</Text>
      </Card>
    </>
  );
}
