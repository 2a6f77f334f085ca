import type { GuestOrderSummary } from '@brivel/api';
import {
  Avatar,
  Badge,
  BusyState,
  Card,
  EmptyState,
  IconButton,
  LinkButton,
  Notice,
  plainMoney,
  Row,
  Screen,
  Stack,
  Text,
  VirtualList,
} from '@brivel/ui';
import { useCallback } from 'react';
import { ABOVE_TAB_BAR, useRunningFlow, type GuestRoutes, type ScreenProps } from '../../common';
import { useGuestNavigation } from '../frame/guest-navigation';
import { guestNameOf } from '../guest-book';
import { createOrderHistoryFlow } from './order-history-flow';
import { orderDateText, orderStatusTone } from './order-texts';

export function GuestOrderHistoryScreen({ route }: ScreenProps<GuestRoutes, 'GuestOrderHistory'>) {
  return <OrderHistory key={route.params.mobile} mobile={route.params.mobile} />;
}

function OrderHistory({ mobile }: { readonly mobile: string }) {
  const { back, toOrder } = useGuestNavigation();
  const [flow, { guest, orders, loading, refreshing, error }] = useRunningFlow(() => createOrderHistoryFlow(mobile));
  const keyOf = useCallback((order: GuestOrderSummary) => order.orderId ?? `row ${orders.indexOf(order)}`, [orders]);
  const renderOrder = useCallback(
    (order: GuestOrderSummary) => <OrderCard order={order} onOpen={toOrder} />,
    [toOrder],
  );

  return (
    <Screen
      title="Order History"
      subtitle={loading ? undefined : guestNameOf(guest) || 'Guest'}
      onBack={back}
      actions={!loading && <IconButton icon="sync" label="Refresh orders" onPress={flow.refresh} />}
      scroll="none"
      edges={ABOVE_TAB_BAR}
    >
      {error ? (
        <Notice kind="error" message={error}>
          <LinkButton label="Retry" onPress={flow.refresh} />
        </Notice>
      ) : null}
      {loading ? (
        <BusyState message="Loading orders..." />
      ) : (
        <VirtualList
          items={orders}
          keyOf={keyOf}
          renderItem={renderOrder}
          separator="sm"
          scrollHint
          onRefresh={flow.refresh}
          refreshing={refreshing}
          empty={
            !error && (
              <Stack grow gap="none" align="center" justify="center">
                <Avatar name="" initials="0" size={56} />
                <Row>
                  <EmptyState title="No orders yet" message="This guest hasn't placed any orders yet." />
                </Row>
              </Stack>
            )
          }
        />
      )}
    </Screen>
  );
}

interface OrderCardProps {
  readonly order: GuestOrderSummary;
  readonly onOpen: (orderId: number) => void;
}

function OrderCard({ order: { orderId, status, orderDate, totalAmount, paymentType }, onOpen }: OrderCardProps) {
  return (
    <Card onPress={orderId === null ? undefined : () => onOpen(orderId)}>
      <Stack gap="xs">
        <Row justify="space-between">
          <Text variant="strong">{`Order #${orderId ?? ''}`}</Text>
          <Badge label={status || 'Unknown'} tone={orderStatusTone(status)} />
        </Row>
        <Row justify="space-between">
          <Text tone="muted">{orderDateText(orderDate)}</Text>
          <Text variant="strong" tabular>
            {totalAmount === null ? '-' : plainMoney(totalAmount)}
          </Text>
        </Row>
        {paymentType ? (
          <Text variant="caption" tone="muted">
            {paymentType}
          </Text>
        ) : null}
      </Stack>
    </Card>
  );
}
