import { subscribeToAccountAndCashier, useStore } from '@brivel/core';
import { EmptyState, makeStyles, NoDataLottie, Screen, Sheet, space, Text, VirtualList } from '@brivel/ui';
import { useFocusEffect } from '@react-navigation/native';
import { useCallback, useEffect, useMemo, useSyncExternalStore } from 'react';
import { ABOVE_TAB_BAR, useAppNavigation, useFlowInstance, type TransactionRoutes } from '../../common';
import { SheetButtons } from '../../payments';
import { nativeSavedOrderActionIdentity } from '../action-guard';
import { ExclusionNoteField } from '../exclusion-note-field';
import { dateText } from '../order-times';
import { HeaderActions, ListControls, type ListProps } from './list-controls';
import { createOrderListFlow } from './list-flow';
import { matchingOrders } from './list-state';
import type { ListedOrder } from './listed-order';
import { OrderRow } from './order-row';

export function TransactionsListScreen() {
  const identity = useSyncExternalStore(subscribeToAccountAndCashier, () => nativeSavedOrderActionIdentity(0));
  return <OrdersOfTheDay key={identity} />;
}

function OrdersOfTheDay() {
  const navigation = useAppNavigation<TransactionRoutes>();
  const flow = useFlowInstance(() =>
    createOrderListFlow((orderId) => navigation.navigate('OrderDetails', { orderId })),
  );
  useEffect(() => flow.start(), [flow]);
  useFocusEffect(flow.focus);
  return (
    <Screen title="Orders" actions={<HeaderActions flow={flow} />} edges={ABOVE_TAB_BAR} width={960} scroll="none">
      <ListControls flow={flow} />
      <Orders flow={flow} />
      <ExclusionSheet flow={flow} />
    </Screen>
  );
}

const keyOf = ({ id }: ListedOrder) => id;

function Orders({ flow }: ListProps) {
  const styles = useStyles();
  const { orders, tab, types, typeId, search, day, loading, refreshing } = useStore(flow, (state) => state);
  const listed = orders[tab];
  const shown = useMemo(
    () => (loading || !listed ? [] : matchingOrders(listed, typeId, search)),
    [loading, listed, typeId, search],
  );
  const renderItem = useCallback((order: ListedOrder) => <OrderRow flow={flow} order={order} />, [flow]);

  function emptyPanel() {
    if (loading) return <NoDataLottie loading title="Loading orders..." />;
    if (!listed) {
      return (
        <EmptyState icon="cloud-off" title="Orders could not be loaded." message="Check the connection and refresh." />
      );
    }
    const text = search.trim() ? 'No orders match your search.' : `There are no ${tab} orders for ${dateText(day)}.`;
    // The tab counts the orders of every type.
    const type = listed.length > 0 && types.find(({ id }) => id === typeId);
    return (
      <NoDataLottie title={`No ${tab} orders`} text={type ? `${text} Only ${type.label} orders are shown.` : text} />
    );
  }

  return (
    <VirtualList
      aria-label="Orders"
      items={shown}
      keyOf={keyOf}
      renderItem={renderItem}
      empty={emptyPanel()}
      separator="line"
      scrollHint
      resetKey={`${day} ${tab} ${typeId} ${search}`}
      refreshing={refreshing}
      onRefresh={() => void flow.refresh()}
      style={styles.list}
    />
  );
}

function ExclusionSheet({ flow }: ListProps) {
  const order = useStore(flow, (state) => state.excluding);
  const note = useStore(flow, (state) => state.note);
  const isRunning = useStore(flow, (state) => state.runningId !== null);
  if (!order) return null;
  const submit = () => void flow.submitExclusion();
  return (
    <Sheet
      visible
      eyebrow={<Text variant="eyebrow">Deleted order audit</Text>}
      title={`Exclude order #${order.id}`}
      onClose={flow.closeExclusion}
      closeLabel={null}
      footer={
        <SheetButtons
          other={{ label: 'Cancel', onPress: flow.closeExclusion }}
          main={{ label: isRunning ? 'Saving' : 'Continue', disabled: isRunning, onPress: submit }}
        />
      }
    >
      <Text tone="muted">
        This keeps the deleted order visible here and excludes it from dashboard reporting. A note can be saved for
        audit history.
      </Text>
      <ExclusionNoteField value={note} onChangeText={flow.setNote} />
    </Sheet>
  );
}

const useStyles = makeStyles((theme) => ({
  list: {
    flex: 1,
    marginBottom: space.lg,
    overflow: 'hidden',
    borderRadius: theme.radiusXl,
    borderWidth: 1,
    borderColor: theme.borderLight,
    backgroundColor: theme.surface,
  },
}));
