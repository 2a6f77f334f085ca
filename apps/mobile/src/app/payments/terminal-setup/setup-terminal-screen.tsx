import { useAuthStore } from '@brivel/core';
import { Button, Card, Screen, Stack, Text } from '@brivel/ui';
import { ABOVE_TAB_BAR, type SettingsRoutes, useAppNavigation, useRunningFlow } from '../../common';
import { AmountBox } from '../amount-box';
import { PairingPanel } from './pairing-panel';
import { usePlatformCapabilities } from './platform-capabilities';
import { createTerminalSetupFlow } from './terminal-setup-flow';

export function SetupTerminalScreen() {
  const navigation = useAppNavigation();
  const storeId = useAuthStore((account) => account.storeId);
  return (
    <Screen
      title="Setup Terminal"
      subtitle="Pair Square Terminal and check that the on-device Stripe Terminal SDK is ready."
      edges={ABOVE_TAB_BAR}
      backTestID="terminal.back"
      onBack={() => navigation.goBack()}
    >
      <StorePanels key={storeId} storeId={storeId} />
    </Screen>
  );
}

function StorePanels({ storeId }: { readonly storeId: number | null }) {
  const navigation = useAppNavigation<SettingsRoutes>();
  const { platform, hardware, supportsStripeTerminalOffline } = usePlatformCapabilities();
  const [flow, state] = useRunningFlow(() => createTerminalSetupFlow(storeId, hardware));
  const readerSdk = hardware.supportsStripeTerminalNativeSdk ? 'Stripe Terminal on-device SDK' : 'Unavailable';
  return (
    <>
      <PairingPanel flow={flow} state={state} />
      <Card title="Terminal diagnostics">
        <Text variant="caption" tone="muted">
          Checks the mobile hardware adapter state. Stripe reader discovery and checkout use the on-device Stripe
          Terminal SDK; the browser SDK serves only the web and desktop apps.
        </Text>
        <Stack gap="xs">
          <Text>{`Platform: ${platform}`}</Text>
          <Text>{`Reader SDK: ${readerSdk}`}</Text>
          <Text>{`Offline mode: ${supportsStripeTerminalOffline ? 'Supported' : 'Not supported'}`}</Text>
        </Stack>
        {state.diagnostics.length > 0 && (
          <AmountBox label="Diagnostics">
            {state.diagnostics.map((line) => (
              <Text key={line} selectable variant="caption">
                {line}
              </Text>
            ))}
          </AmountBox>
        )}
        <Button
          testID="terminal.run-diagnostics"
          variant="secondary"
          icon="pulse"
          label="Run diagnostics"
          disabled={!flow.hasStore}
          busy={state.diagnosing}
          onPress={() => void flow.runDiagnostics()}
        />
        <Button
          testID="terminal.open-device-network"
          variant="secondary"
          icon="wifi"
          label="Device & network (S710)"
          onPress={() => navigation.navigate('DeviceNetwork')}
        />
      </Card>
    </>
  );
}
