import type { ServiceMode, TableId, UnreadPart } from '@brivel/records';
import type { TableView } from '@brivel/register';
import { Grid, OptionButton, Panel, Text, useLayout } from '@brivel/ui';

export interface TableSelectorProps {
  readonly tables: readonly TableView[];
  readonly selectedTableId: TableId | null;
  readonly serviceMode: ServiceMode;
  readonly unread?: UnreadPart;
  readonly onSelect: (tableId: TableId) => unknown;
}

function nameOf({ shape, label }: TableView): string {
  return /booth/i.test(shape ?? '') && !/^booth\b/i.test(label) ? `Booth ${label}` : label;
}

export function TableSelector({ tables, selectedTableId, serviceMode, unread, onSelect }: TableSelectorProps) {
  const { isTablet } = useLayout();
  const isUnread = unread === 'details' || unread === 'terms';
  if (serviceMode !== 'dine_in') {
    return (
      <Panel title="Dining Context" subtitle="Tables are only used for dine-in tickets">
        <Text tone="muted">Pickup and delivery skip table selection.</Text>
      </Panel>
    );
  }
  return (
    <Panel title="Dining Room" subtitle="Assign the ticket to a table">
      {tables.length === 0 && (
        <Text tone="muted">
          {isUnread ? 'The tables are still being read.' : 'This store has no tables.'} Tickets go without one.
        </Text>
      )}
      <Grid columns={isTablet ? 3 : 2} gap="sm">
        {tables.map((table) => (
          <OptionButton
            key={table.id}
            label={nameOf(table)}
            detail={`${table.seats} seats | ${table.status || 'open'}`}
            selected={table.id === selectedTableId}
            onPress={() => onSelect(table.id)}
          />
        ))}
      </Grid>
    </Panel>
  );
}
