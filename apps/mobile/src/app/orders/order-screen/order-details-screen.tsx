import { Button, EmptyState, NoDataLottie, Notice, Screen } from '@brivel/ui';
import { CommonActions, useFocusEffect } from '@react-navigation/native';
import { useEffect } from 'react';
import {
  ABOVE_TAB_BAR,
  useAdminPinGate,
  useAppNavigation,
  useRunningFlow,
  type OrderDetailsParams,
  type ScreenProps,
  type TransactionRoutes,
} from '../../common';
import { orderFacts } from '../order-actions/order-facts';
import { createOrderFlow, type OrderFlow } from '../order-actions/order-flow';
import type { OrderState } from '../order-actions/order-state';
import { DeletedOrder } from './deleted-order';
import { LiveOrder, WIDEST } from './live-order';

export function OrderDetailsScreen({ route: { params } }: ScreenProps<TransactionRoutes, 'OrderDetails'>) {
  // The route may be given another order, and nothing of this one may be left then.
  return <OneOrder key={params.orderId} {...params} />;
}

function OneOrder({ orderId, paymentDeclined, declineMessage, declineDetail, autoOpenCardReader }: OrderDetailsParams) {
  const navigation = useAppNavigation<TransactionRoutes>();
  const { ensureAdminPin, adminPinModal } = useAdminPinGate();
  const [flow, state] = useRunningFlow(() =>
    createOrderFlow({
      orderId,
      ensureAdminPin,
      goBack: () => navigation.goBack(),
      openSplit: (route) => navigation.navigate(route, { orderId }),
      onReaderAutoOpened: () => navigation.dispatch(CommonActions.setParams({ autoOpenCardReader: false })),
    }),
  );
  useFocusEffect(flow.focus);
  useEffect(
    () => flow.handOver({ paymentDeclined, declineMessage, declineDetail }),
    [flow, paymentDeclined, declineMessage, declineDetail],
  );
  useEffect(() => {
    if (autoOpenCardReader) flow.askForReader();
  }, [flow, autoOpenCardReader]);

  return (
    <>
      <OrderPage flow={flow} state={state} />
      {adminPinModal}
    </>
  );
}

function OrderPage({ flow, state }: { readonly flow: OrderFlow; readonly state: OrderState }) {
  const { loading, loadError, order, message } = state;
  if (order && !loadError) {
    const Page = order.deleted ? DeletedOrder : LiveOrder;
    // One that is read again stays, with the reader's place in it, but nothing can be done with it as it was.
    const shown = loading ? { ...state, busy: true } : state;
    return <Page flow={flow} state={shown} facts={orderFacts(order, shown)} />;
  }
  return (
    <Screen title="Order Details" onBack={flow.goBack} edges={ABOVE_TAB_BAR} width={WIDEST} centered>
      {loading ? (
        <NoDataLottie loading title="Loading order..." text="Pulling up the order details." />
      ) : (
        <EmptyState icon="warning" tone="danger" title={loadError ?? 'Order not found.'}>
          {/* The order may have been paid just before, and mustn't be paid again. */}
          <Notice kind={message?.isFailure ? 'error' : 'info'} message={message?.text} />
          <Button label="Retry" onPress={() => void flow.refresh()} />
        </EmptyState>
      )}
    </Screen>
  );
}
