/*
 * Shows the device status, both ledgers and the saved drafts as one scrolling list. The ledgers
 * come from the recovery flow, while the counts and drafts come from the device status hook, and
 * each polls only while the screen is active. The status card sits in the list's header and the
 * drafts in its footer, so that only the sales are list items.
 */
import { useStore } from '@brivel/core';
import type { NativeCardRow, NativeCashSummary } from '@brivel/offline';
import { Notice, Screen, space, Stack, Text, VirtualList } from '@brivel/ui';
import { useIsFocused } from '@react-navigation/native';
import { useCallback, useEffect, useMemo } from 'react';
import { StyleSheet } from 'react-native';
import { ABOVE_TAB_BAR, useFlowInstance } from '../../common';
import { RestaurantDeviceStatusCard } from '../status/device-status-card';
import { useRestaurantDeviceStatus } from '../status/use-device-status';
import { DraftList } from './draft-list';
import { CardEntry, CashEntry } from './ledger-entries';
import { createRecoveryFlow } from './recovery-flow';

type LedgerRow = NativeCardRow | NativeCashSummary;

const keyOf = (row: LedgerRow) => row.localId;

/** What the device did on its own, to be looked through before anybody charges again or leaves. */
export function RecoveryReviewScreen({ active = true }: { readonly active?: boolean }) {
  const status = useRestaurantDeviceStatus(active);
  const flow = useFlowInstance(createRecoveryFlow);
  // The stop function that start returns becomes the effect's cleanup, so losing focus ends the
  // polling while the rows already read stay in the flow.
  useEffect(() => (active ? flow.start() : undefined), [flow, active]);
  const { cardRows, cashRows, error } = useStore(flow, (state) => state);
  // Cards come before cash, and a cash ledger not yet read counts as no rows.
  const rows = useMemo(() => [...cardRows, ...(cashRows ?? [])], [cardRows, cashRows]);
  const renderRow = useCallback(
    (row: LedgerRow) => ('intent' in row ? <CardEntry row={row} /> : <CashEntry flow={flow} row={row} />),
    [flow],
  );

  // The sentence about no sales needs a cash ledger that was read. While cashRows is null an empty
  // list proves nothing, so nothing is said.
  const header = (
    <Stack style={styles.header}>
      <Stack gap="xs">
        <Text>
          Review device work before returning to the main app. Drafts are review copies; payment actions never replay
          from a draft.
        </Text>
        <Text tone="muted">
          View saved table and chair balances in the connected app. Draft totals do not show what is still owed.
        </Text>
      </Stack>
      <RestaurantDeviceStatusCard status={status} />
      <Text variant="subheading">Offline cash and compliance</Text>
      {cashRows && rows.length === 0 && <Text tone="muted">No offline sales under this sign-in at this store.</Text>}
    </Stack>
  );

  return (
    <Screen title="Recovery review" scroll="none" edges={ABOVE_TAB_BAR}>
      {/* Outside the list: the button that failed may lie thousands of sales further down. */}
      <Notice kind="error" message={error} />
      <VirtualList
        items={rows}
        keyOf={keyOf}
        renderItem={renderRow}
        separator="sm"
        header={header}
        footer={
          status.data && (
            <Stack style={styles.drafts}>
              <DraftList flow={flow} status={status.data} />
            </Stack>
          )
        }
      />
    </Screen>
  );
}

/**
 * Ties the polling to navigation focus, because a screen may stay mounted beneath another one.
 */
export function RecoveryReviewRoute() {
  return <RecoveryReviewScreen active={useIsFocused()} />;
}

const styles = StyleSheet.create({ header: { paddingBottom: space.sm }, drafts: { paddingVertical: space.lg } });
