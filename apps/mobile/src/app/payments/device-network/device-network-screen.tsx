import { useConnectivityStore } from '@brivel/core';
import type { DeviceNetworkInterface } from '@brivel/device';
import { AmountRow, BusyState, Button, Card, Notice, Screen, Stack, Text } from '@brivel/ui';
import { ABOVE_TAB_BAR, useAppNavigation, useRunningFlow } from '../../common';
import { createDeviceNetworkFlow } from './device-network-flow';

const yesOrNo = (flag: boolean | undefined) => (flag ? 'Yes' : 'No');

export function DeviceNetworkScreen() {
  const navigation = useAppNavigation();
  const [flow, { info, refreshing, opening, pendingCount }] = useRunningFlow(createDeviceNetworkFlow);
  const { networkConnected, serverReachable } = useConnectivityStore((connectivity) => connectivity);
  const isOnline = networkConnected && serverReachable;

  return (
    <Screen
      title="Device & Network"
      edges={ABOVE_TAB_BAR}
      onBack={() => navigation.goBack()}
      onRefresh={() => void flow.refresh()}
      refreshing={refreshing}
    >
      <Card title="Connectivity">
        <AmountRow label="Brivel API" value={isOnline ? 'Online' : 'Offline'} tone={isOnline ? undefined : 'warning'} />
        <AmountRow label="Network transport" value={networkConnected ? 'Connected' : 'Disconnected'} />
        <AmountRow label="Server reachable" value={yesOrNo(serverReachable)} />
        {pendingCount > 0 && (
          <Notice
            kind="warning"
            message={`${pendingCount} Stripe offline payment(s) pending sync. Keep the reader powered on until forwarded.`}
          />
        )}
      </Card>
      {info && (
        <Card title="Device">
          <AmountRow label="Manufacturer" value={info.manufacturer || '—'} />
          <AmountRow label="Model" value={info.model || '—'} />
          <AmountRow label="Stripe reader" value={yesOrNo(info.isStripeReader)} />
          <AmountRow label="DevKit" value={yesOrNo(info.isDevKit)} />
        </Card>
      )}
      <Card title="IP addresses">{refreshing && !info ? <BusyState /> : <Addresses of={info?.interfaces} />}</Card>
      <Button
        icon="settings"
        label={opening ? 'Opening…' : 'Open Stripe device settings'}
        disabled={opening}
        onPress={() => void flow.openReaderSettings()}
      />
      <Text variant="caption" tone="muted">
        Use Stripe device settings to configure Wi-Fi on S700/S710 readers. Android Settings are not available on
        production SmartPOS devices.
      </Text>
    </Screen>
  );
}

const NETWORK_NAMES = new Map([
  ['wifi', 'Wi-Fi'],
  ['cellular', 'Cellular'],
  ['ethernet', 'Ethernet'],
]);

function Addresses({ of: interfaces = [] }: { readonly of?: readonly DeviceNetworkInterface[] }) {
  if (interfaces.length === 0) return <Text tone="muted">No IPv4 addresses detected.</Text>;
  return interfaces.map(({ type, name, ipAddress, isConnected }) => (
    <Stack key={`${name}:${ipAddress}`} gap="none">
      <Text tone="muted">{`${NETWORK_NAMES.get(type) ?? 'Network'} · ${name}${isConnected ? ' (active)' : ''}`}</Text>
      <Text selectable tabular variant="title">
        {ipAddress}
      </Text>
    </Stack>
  ));
}
