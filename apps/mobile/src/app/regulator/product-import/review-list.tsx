import type { RldPendingSetupItem } from '@brivel/api';
import { useStore } from '@brivel/core';
import { needsRldProfileRepair } from '@brivel/regulator';
import {
  EmptyState,
  Icon,
  makeStyles,
  Notice,
  Row,
  SearchField,
  space,
  Stack,
  Text,
  Touchable,
  useLayout,
  VirtualGrid,
} from '@brivel/ui';
import { useCallback } from 'react';
import { View } from 'react-native';
import { isClarified, type ReviewSummary, rowsMatching } from './import-choices';
import type { OfImport } from './import-notice-flow';
import { ImportRowCard } from './import-row-card';
import { RepairRowCard } from './repair-row-card';
import { StockRoomButtons } from './stock-room-buttons';

interface ReviewListProps extends OfImport {
  readonly rows: readonly RldPendingSetupItem[];
  readonly summary: ReviewSummary;
}

const keyOf = (row: RldPendingSetupItem) => row.inventoryId;

export function ReviewList({ flow, rows, summary }: ReviewListProps) {
  const styles = useStyles();
  const { gutter } = useLayout();
  const choices = useStore(flow, (state) => state.choices);
  const search = useStore(flow, (state) => state.search);
  // The filter's own button goes with the last clarified row, and must not leave an empty list behind.
  const clarifiedOnly = useStore(flow, (state) => state.clarifiedOnly) && summary.clarified > 0;
  const shown = rowsMatching(clarifiedOnly ? rows.filter(isClarified) : rows, choices, search);
  const renderRow = useCallback(
    (row: RldPendingSetupItem) =>
      needsRldProfileRepair(row) ? <RepairRowCard flow={flow} row={row} /> : <ImportRowCard flow={flow} row={row} />,
    [flow],
  );

  const header = (
    <Stack gap="md" style={styles.header}>
      {summary.toRepair > 0 && (
        <Notice message="Repair existing products here, or use Cannabis Settings → RLD Compliance for bulk repairs. Saved names, categories, and prices are preserved." />
      )}
      {summary.clarified > 0 && (
        <ClarifiedToggle count={summary.clarified} isOn={clarifiedOnly} onPress={flow.toggleClarifiedOnly} />
      )}
      <StockRoomButtons
        title="RECEIVE NEW PRODUCTS INTO"
        room={summary.commonRoom}
        nameOf={(room) => `Receive all into ${room}`}
        onChoose={flow.receiveAllInto}
      />
      <Row>
        <Icon name="info" tone="muted" size={16} />
        <Stack grow>
          <Text variant="caption" tone="muted">
            <Text bold>Back Stock and Waste</Text> stay off POS and online ordering.
          </Text>
        </Stack>
      </Row>
      <Text variant="label" tabular>{`Showing ${shown.length} of ${rows.length} products`}</Text>
    </Stack>
  );

  return (
    <>
      <Stack gap="sm">
        <Text variant="eyebrow" tone="muted" aria-hidden>
          SEARCH PRODUCTS
        </Text>
        <SearchField
          label="Search RLD products"
          placeholder="Name, strain, barcode or inventory ID"
          value={search}
          onChangeText={flow.setSearch}
        />
      </Stack>
      <VirtualGrid
        items={shown}
        keyOf={keyOf}
        renderItem={renderRow}
        minTileWidth={340}
        header={header}
        empty={<EmptyState icon="inbox" title="No products to import." />}
        footer={<View style={{ height: gutter }} />}
        resetKey={search}
        style={{ marginBottom: -gutter }}
      />
    </>
  );
}

interface ClarifiedToggleProps {
  readonly count: number;
  readonly isOn: boolean;
  readonly onPress: () => void;
}

function ClarifiedToggle({ count, isOn, onPress }: ClarifiedToggleProps) {
  const styles = useStyles();
  return (
    <Touchable aria-expanded={isOn} onPress={onPress} style={styles.clarified}>
      <Icon name="sparkle" tone="primary" />
      <Stack gap="none" grow>
        <Text variant="strong">{`${count} product name${count === 1 ? '' : 's'} clarified`}</Text>
        <Text tone="muted">
          Generic Bulk names include the strain.{' '}
          <Text tone="primary" bold>
            {isOn ? 'Show all products' : 'Review and edit names'}
          </Text>
        </Text>
      </Stack>
    </Touchable>
  );
}

const useStyles = makeStyles((theme) => ({
  header: { paddingBottom: space.sm },
  clarified: {
    flexDirection: 'row',
    gap: 10,
    paddingHorizontal: 14,
    paddingVertical: space.md,
    borderRadius: 12,
    borderWidth: 1,
    borderColor: theme.border,
    backgroundColor: theme.surface,
  },
}));
