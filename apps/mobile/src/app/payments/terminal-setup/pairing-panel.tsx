import type { SquareTerminalDevice } from '@brivel/api';
import { Button, Card, Notice, Stack, Text } from '@brivel/ui';
import { AmountBox } from '../amount-box';
import { type SquarePairingCheckpoint, squarePairingDeadline } from './pairing-checkpoint';
import { NO_STORE_TO_PAIR, type TerminalSetupFlow, type TerminalSetupState } from './terminal-setup-flow';

export function PairingPanel({
  flow,
  state,
}: {
  readonly flow: TerminalSetupFlow;
  readonly state: TerminalSetupState;
}) {
  const { pairing, environment, generating, syncing, error } = state;
  const disabled = generating || syncing || !flow.hasStore;
  return (
    <Card title="Square Terminal pairing">
      <Stack gap="xs">
        <Text>1. Create a pairing code for your active station.</Text>
        <Text>2. On the Square Terminal sign-in screen, choose Use a device code and enter it.</Text>
        <Text>3. Tap Check pairing status below.</Text>
      </Stack>
      <Text variant="caption" tone="muted">
        These codes are for Square Terminal (the device with a screen). Bluetooth Square Reader does not use a pairing
        code, and Bluetooth Reader payments are unavailable in this version of Brivel.
      </Text>
      {!flow.hasStore && <Notice kind="error" message={NO_STORE_TO_PAIR} />}
      {error && <Notice kind="error" message={error} />}
      {error && !environment && flow.hasStore && <Button label="Retry" onPress={flow.load} />}
      {environment === 'SANDBOX' && <SandboxBox devices={state.virtualDevices} message={state.statusMessage} />}
      {pairing && <Pairing {...pairing} />}
      {environment === 'PRODUCTION' && (
        <>
          <Button
            testID="terminal.generate-pairing-code"
            variant={pairing ? 'secondary' : 'primary'}
            label={pairing ? 'Create new pairing code' : 'Create pairing code'}
            disabled={disabled}
            busy={generating}
            onPress={() => void flow.generateCode()}
          />
          {pairing && (
            <Button
              testID="terminal.sync-pairing-status"
              label="Check pairing status"
              disabled={disabled}
              busy={syncing}
              onPress={() => void flow.syncPairStatus()}
            />
          )}
        </>
      )}
    </Card>
  );
}

interface SandboxBoxProps {
  readonly devices: readonly SquareTerminalDevice[];
  readonly message: string | null;
}

function SandboxBox({ devices, message }: SandboxBoxProps) {
  return (
    <Notice
      title="Sandbox virtual reader"
      message="Physical Square Terminal device codes are production-only. Brivel uses the backend-provided virtual Sandbox device for Terminal flows; Bluetooth Square Reader payments are unavailable in this mobile build."
    >
      {devices.map(({ deviceId, displayName, status }) => (
        <Text key={deviceId} variant="strong">
          {`Virtual device: ${displayName || deviceId} (${status || 'unknown'})`}
        </Text>
      ))}
      {devices.length === 0 && (
        <Text>
          No backend virtual Sandbox device is configured. Configure it on the backend, then reopen this screen.
        </Text>
      )}
      {message && <Text>{message}</Text>}
    </Notice>
  );
}

const CAPITALS = { textTransform: 'uppercase' } as const;
const SPACED = { letterSpacing: 4 } as const;

function Pairing({ deviceCode, pairBy, pairedDeviceId, pairingStatus }: SquarePairingCheckpoint) {
  if (pairedDeviceId) {
    return (
      <Notice
        kind="success"
        title="Terminal synced successfully"
        message={`Device ${pairedDeviceId} is paired. Pairing does not verify that the Terminal is online; keep it connected to Wi-Fi before checkout.`}
      />
    );
  }
  const deadline = pairingStatus === 'PAIRED' ? null : squarePairingDeadline(pairBy);
  return (
    <AmountBox>
      <Text variant="eyebrow" tone="muted" align="center" style={CAPITALS}>
        Pairing code
      </Text>
      <Text selectable tabular variant="display" align="center" style={SPACED}>
        {deviceCode}
      </Text>
      <Text align="center">{`Pairing status: ${pairingStatus}`}</Text>
      {deadline !== null && (
        <Text variant="caption" tone="muted" align="center">
          {`Pair before ${new Date(deadline).toLocaleString()}.`}
        </Text>
      )}
    </AmountBox>
  );
}
