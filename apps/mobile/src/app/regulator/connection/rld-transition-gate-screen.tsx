import type { RldTransitionStatus } from '@brivel/records';
import { NM_RLD_BIOTRACK_DEADLINE_NOTICE } from '@brivel/sale-rules';
import { Button, Notice, Screen, Stack, Text, ThemeScope } from '@brivel/ui';
import { StatusBar } from 'react-native';
import { confirmSignOut } from '../../session';
import { REGULATOR_THEME } from './regulator-theme';
import { RldProductionConnectionCard } from './rld-production-connection-card';

const GATE_WIDTH = 720;

export interface RldTransitionGateScreenProps {
  readonly storeId: number;
  readonly status: RldTransitionStatus;
  readonly onDismiss: () => void;
  /** Read everything again, and decide anew. */
  readonly onConnected: () => void;
}

/** Holds a dispensary back from its register until it reports to the state, or may still put that off. */
export function RldTransitionGateScreen({ storeId, status, onDismiss, onConnected }: RldTransitionGateScreenProps) {
  return (
    <ThemeScope theme={REGULATOR_THEME}>
      <StatusBar barStyle="dark-content" backgroundColor={REGULATOR_THEME.bg} />
      <Screen width={GATE_WIDTH}>
        <Stack gap="xs">
          <Text variant="label" tone="primary">
            New Mexico cannabis compliance
          </Text>
          <Text variant="title" aria-level={1}>
            Connect this store to NM RLD
          </Text>
          <Text tone="muted">
            Connect this store to NM RLD (DAV2I) to keep regulated inventory and sales connected.
          </Text>
        </Stack>
        <RldProductionConnectionCard storeId={storeId} initialStatus={status} onConnected={() => onConnected()} />
        {!status.canSelfConfigure && (
          <Notice message="An account administrator must complete the DAV2I connection for this store." />
        )}
        {status.biotrackAllowed ? (
          <>
            <Notice kind="warning" message={NM_RLD_BIOTRACK_DEADLINE_NOTICE} />
            <Button large variant="secondary" label="Cancel" onPress={onDismiss} />
          </>
        ) : (
          <>
            <Notice
              kind="error"
              message="BioTrack retail submissions are no longer permitted. Complete DAV2I setup before processing cannabis sales."
            />
            <Button large variant="secondary" icon="sync" label="Retry status verification" onPress={onConnected} />
            {/* Else a cashier's sign-in would keep out the administrator who can connect the store. */}
            <Button variant="quiet" label="Sign Out" onPress={() => void confirmSignOut()} />
          </>
        )}
      </Screen>
    </ThemeScope>
  );
}
