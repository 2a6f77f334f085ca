import { textOf } from '@brivel/core/values';
import type { SavedOrderLine } from '@brivel/records';
import { savedOrderItemCurrentDiscount } from '@brivel/sale-rules';
import { Button, Divider, Money, plainMoney, Row, space, Stack, Text } from '@brivel/ui';
import { memo } from 'react';
import { StyleSheet } from 'react-native';
import { Note, Section, useRoomyColumn, type OrderView } from './section';

interface ItemRowProps {
  readonly line: SavedOrderLine;
  readonly showsDiscount?: boolean;
  readonly busy?: boolean;
  /** Each brings its button. */
  readonly onDiscount?: (line: SavedOrderLine) => void;
  readonly onRemove?: (line: SavedOrderLine) => Promise<void>;
  readonly mustStay?: boolean;
}

export const ItemRow = memo(function ItemRow(props: ItemRowProps) {
  const { line, showsDiscount, busy, onDiscount, onRemove, mustStay } = props;
  const discount = showsDiscount ? savedOrderItemCurrentDiscount(line) : null;
  // The register's own orders have it under the second name.
  const note = textOf(line.notes || line.productMessage);
  const verb = discount ? 'Edit' : 'Add';
  const isRoomy = useRoomyColumn();
  const buttons = onDiscount && (
    <Row wrap gap="none" style={!isRoomy && styles.below}>
      <Button
        variant="quiet"
        icon="percent"
        label={`${verb} discount`}
        aria-label={`${verb} discount for ${line.name}`}
        disabled={busy}
        onPress={() => onDiscount(line)}
      />
      {onRemove && (
        <Button
          variant="quiet"
          icon="trash"
          label="Remove"
          aria-label={`Remove ${line.name} from saved order`}
          disabled={busy || mustStay}
          onPress={() => void onRemove(line)}
        />
      )}
    </Row>
  );
  return (
    <Stack gap="sm">
      <Divider />
      <Row align={isRoomy && buttons ? 'center' : 'flex-start'} gap="lg">
        <Stack gap="xs" grow>
          <Text variant="strong">{line.name}</Text>
          <Note>{`${line.quantity} x ${plainMoney(line.unitPrice)}`}</Note>
          {note ? <Note>{note}</Note> : null}
          {line.modifiers && <Note>{line.modifiers.join(', ')}</Note>}
          {discount && (
            <Text variant="label" tone="success">
              {discount.label}
            </Text>
          )}
        </Stack>
        {isRoomy && buttons}
        <Money plain variant="strong" amount={line.totalPrice} style={styles.amount} />
      </Row>
      {!isRoomy && buttons}
    </Stack>
  );
});

export const NoItems = () => <Text tone="muted">No items in this order.</Text>;

export function OrderItems({ flow, state: { busy }, facts }: OrderView) {
  const { canEditOrder, canRemoveItems, canManageOrders } = facts;
  const { items } = facts.order;
  const isEmpty = items.length === 0;
  const mustStay = items.length <= 1 && !canManageOrders;
  const buttons = (
    <>
      {canEditOrder && (
        <Button
          variant="secondary"
          icon="plus"
          label="Add"
          disabled={busy}
          onPress={() => flow.openSheet('addProduct')}
        />
      )}
      {facts.labelPrintingAvailable && (
        <Button
          variant="secondary"
          label="Print all labels"
          accessibilityHint={
            isEmpty
              ? 'Add items to this order before printing labels.'
              : 'Print labels for all items on this saved order'
          }
          disabled={isEmpty || busy}
          onPress={flow.openPrintAllLabels}
        />
      )}
    </>
  );
  return (
    <Section title={`Items (${items.length})`} trailing={buttons}>
      {isEmpty && <NoItems />}
      {items.map((line, place) => (
        <ItemRow
          key={place}
          line={line}
          showsDiscount
          busy={busy}
          onDiscount={canEditOrder ? flow.openLineDiscount : undefined}
          onRemove={canRemoveItems ? flow.handleRemoveItem : undefined}
          mustStay={mustStay}
        />
      ))}
      {mustStay && !isEmpty && canEditOrder && canRemoveItems && (
        <Note>A manager must remove the last item, because that deletes the order.</Note>
      )}
    </Section>
  );
}

const styles = StyleSheet.create({
  // So that the first sign stands under the name.
  below: { marginLeft: -space.lg },
  // As wide for every price, so that the buttons stand in a column.
  amount: { minWidth: 64, textAlign: 'right' },
});
