import type { RldPendingSetupItem } from '@brivel/api';
import { useStore } from '@brivel/core';
import { Badge, Card, makeStyles, Row, space, Stack, SwitchRow, Text, TextField } from '@brivel/ui';
import { isClarified, newChoice } from './import-choices';
import type { OfImport } from './import-notice-flow';
import { StockRoomButtons } from './stock-room-buttons';

const POTENCIES = [
  ['totalThcMgPerPackage', 'mg THC/package'],
  ['totalThcMgPerMl', 'mg THC/mL'],
  ['totalThcMgPerGram', 'mg THC/g'],
  ['totalThcPercent', '% THC'],
] as const;

function potencyOf(row: RldPendingSetupItem): string {
  const stated = POTENCIES.find(([field]) => row[field] !== null);
  return stated ? `${row[stated[0]]}${stated[1]}` : '';
}

export function ImportRowCard({ flow, row }: OfImport & { readonly row: RldPendingSetupItem }) {
  const styles = useStyles();
  const { inventoryId, barCode, strainName } = row;
  const choice = useStore(flow, (state) => state.choices.get(inventoryId));
  const { included, name, stockRoom } = choice ?? { ...newChoice(row), included: false };
  const facts = new Set([row.productType, strainName === name ? '' : strainName, potencyOf(row)].filter(Boolean));

  return (
    <Card style={[styles.card, included && styles.included]}>
      <Stack gap="xs">
        <SwitchRow
          label={included ? 'Selected for import' : 'Include product'}
          aria-label={`Include ${name}`}
          checked={included}
          onChange={(checked) => flow.choose(inventoryId, { included: checked })}
        />
        <TextField
          label={`Product name for inventory ${inventoryId}`}
          hideLabel
          value={name}
          onChangeText={(typed) => flow.choose(inventoryId, { name: typed })}
          error={included && !name.trim() ? 'Enter a product name.' : null}
        />
      </Stack>
      <Stack gap="xs" style={styles.facts}>
        <Text variant="caption" tone="muted" selectable style={styles.code}>
          {barCode ? `#${inventoryId} · ${barCode}` : `#${inventoryId}`}
        </Text>
        {isClarified(row) && <Text tone="muted">{`RLD name: ${row.productName}`}</Text>}
        <Text variant="strong" tabular>
          {[row.availableQuantity, row.saleUnit, 'available'].join(' ').trim()}
        </Text>
        <Row wrap>
          {[...facts].map((fact) => (
            <Badge key={fact} label={fact} />
          ))}
          {row.medicalOnly && <Badge label="Medical only" tone="danger" />}
        </Row>
      </Stack>
      <StockRoomButtons
        title="STOCK ROOM"
        room={stockRoom}
        nameOf={(room) => `${room} for inventory ${inventoryId}`}
        onChoose={(room) => flow.choose(inventoryId, { stockRoom: room })}
      />
    </Card>
  );
}

const useStyles = makeStyles((theme) => ({
  card: { flexGrow: 1, padding: space.lg, paddingTop: space.sm },
  included: { borderColor: theme.primary },
  facts: { flexGrow: 1 },
  code: { fontFamily: 'monospace' },
}));
