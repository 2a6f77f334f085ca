import type { RldPendingSetupItem } from '@brivel/api';
import { useStore } from '@brivel/core';
import { Button, Card, Notice, space, Stack, Text } from '@brivel/ui';
import { StyleSheet } from 'react-native';
import type { OfImport } from './import-notice-flow';

export function RepairRowCard({ flow, row }: OfImport & { readonly row: RldPendingSetupItem }) {
  const { inventoryId } = row;
  const repairingId = useStore(flow, (state) => state.repairingId);
  const error = useStore(flow, (state) => state.repairErrors[inventoryId]);
  const content = `${row.packageContentQuantity ?? 'No amount'} ${row.packageContentUnit || row.saleUnit}`.trim();

  return (
    <Card title={row.productName.trim() || `Inventory ${inventoryId}`} style={styles.card}>
      <Stack gap="sm" style={styles.facts}>
        <Text tone="muted">{`Already on menu · Inventory #${inventoryId} · ${row.productType || 'No product type'}`}</Text>
        <Text>
          Compliance profile missing. Repair from RLD data while keeping the saved product name, category, and price.
        </Text>
        <Text tone="muted">{`RLD package: ${content} · ${row.totalThcMgPerPackage ?? 'No'} mg THC/package`}</Text>
      </Stack>
      <Notice kind="error" message={error} />
      <Button
        label="Repair compliance profile"
        aria-label={`Repair compliance profile for inventory ${inventoryId}`}
        variant="secondary"
        icon="wrench"
        busy={repairingId === inventoryId}
        busyLabel="Repairing…"
        disabled={repairingId !== null}
        onPress={() => void flow.repairProfile(inventoryId)}
      />
    </Card>
  );
}

const styles = StyleSheet.create({ card: { flexGrow: 1, padding: space.lg }, facts: { flexGrow: 1 } });
