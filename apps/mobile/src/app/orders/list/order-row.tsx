import { useStore } from '@brivel/core';
import { Badge, Button, makeStyles, Money, Row, space, Stack, Text, Tick, Touchable } from '@brivel/ui';
import { View } from 'react-native';
import { timeText } from '../order-times';
import type { OrderListFlow } from './list-flow';
import type { ListedOrder } from './listed-order';

interface OrderRowProps {
  readonly flow: OrderListFlow;
  readonly order: ListedOrder;
}

function StatusBadge({ order }: Pick<OrderRowProps, 'order'>) {
  if (order.deleted) return <Badge tone="danger" label="Deleted" />;
  return order.paid ? <Badge tone="success" label="Paid" /> : <Badge label="Saved" />;
}

function DeletedActions({ flow, order }: OrderRowProps) {
  const styles = useStyles();
  const isRunning = useStore(flow, ({ runningId }) => runningId === order.id);
  const button = { variant: 'secondary', disabled: isRunning } as const;
  return (
    <Row wrap style={styles.actions}>
      <Button {...button} label={isRunning ? 'Working' : 'Restore'} onPress={() => void flow.restore(order)} />
      <Button
        {...button}
        label={order.isExcluded ? 'Update note' : 'Exclude from reports'}
        onPress={() => flow.openExclusion(order)}
      />
    </Row>
  );
}

export function OrderRow({ flow, order }: OrderRowProps) {
  const styles = useStyles();
  const selectable = useStore(flow, ({ managing }) => managing && !order.paid && !order.deleted);
  const isSelected = useStore(flow, ({ selected }) => selected.includes(order.id));
  const details = [order.typeLabel, order.table, timeText(order.createdDate)];
  return (
    <View>
      <Touchable
        role={selectable ? 'checkbox' : 'button'}
        aria-checked={selectable ? isSelected : undefined}
        style={styles.row}
        hoverStyle={styles.touched}
        pressStyle={styles.touched}
        onPress={() => flow.press(order)}
      >
        {selectable && <Tick checked={isSelected} />}
        <Stack gap="xs" grow>
          <Row>
            <Text variant="strong" tabular>{`#${order.id}`}</Text>
            <Text numberOfLines={1} style={styles.name}>
              {order.customerName}
            </Text>
          </Row>
          <Text variant="caption" tone="muted">
            {details.filter(Boolean).join(' · ')}
          </Text>
          {order.isExcluded && (
            <Text variant="caption" tone="warning">
              {order.exclusionReason || 'Hidden from reports'}
            </Text>
          )}
        </Stack>
        <Stack gap="xs" align="flex-end">
          <Money plain variant="strong" amount={order.totalAmount} />
          <StatusBadge order={order} />
        </Stack>
      </Touchable>
      {order.deleted && <DeletedActions flow={flow} order={order} />}
    </View>
  );
}

const useStyles = makeStyles((theme) => ({
  row: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.md,
    paddingHorizontal: space.lg,
    paddingVertical: space.md,
  },
  touched: { backgroundColor: theme.surfaceAlt },
  name: { flex: 1 },
  actions: { paddingHorizontal: space.lg, paddingBottom: space.md },
}));
