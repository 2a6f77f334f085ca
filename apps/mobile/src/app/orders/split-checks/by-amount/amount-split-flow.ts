import { splitRepository } from '@brivel/api';
import { askToConfirm, createLatest, createStore, tell } from '@brivel/core';
import { device } from '@brivel/device';
import { dollarText } from '@brivel/payments';
import { buildAmountCheckPayload, type SplitOrder, type SplitTender } from '@brivel/sale-rules';
import { settleRequests } from '../../order-requests';
import { canSplit } from '../../split-guards';
import { loadFailure, readUndeleted } from '../read-undeleted';
import { balanceOf, isComplete, isCovered } from '../split-balance';
import { createSplitCharger } from '../split-charger';
import { amountFigures } from './amount-figures';

export interface AmountSplitState {
  readonly order: SplitOrder | null;
  readonly loading: boolean;
  readonly amountText: string;
  /** How the running payment is made. */
  readonly charging: SplitTender | null;
  readonly message: string | null;
}

export type AmountSplitFlow = ReturnType<typeof createAmountSplitFlow>;

export function createAmountSplitFlow(orderId: number, leave: () => void) {
  const store = createStore<AmountSplitState>({
    order: null,
    loading: true,
    amountText: '',
    charging: null,
    message: null,
  });
  const charger = createSplitCharger(orderId);
  const loads = createLatest();
  /** Saved by a Square charge that then failed. Another try with the same amount pays it, and makes no second one. */
  let rememberedCheck: { readonly amount: number; readonly id: number } | null = null;

  async function load(): Promise<void> {
    const isCurrent = loads.begin();
    store.setState({ order: null, loading: true });
    try {
      const order = await readUndeleted(orderId);
      if (!isCurrent()) return;
      store.setState({ order, loading: false });
      void settleRequests(order);
      void charger.readTenders(order);
    } catch (error) {
      if (!isCurrent()) return;
      store.setState({ loading: false });
      const message = loadFailure(error, 'Failed to load order.');
      await device.dialogs.show({ title: 'Error', message, buttons: [{ text: 'Go Back', answer: 'back' }] });
      if (isCurrent()) leave();
    }
  }

  async function readAgain(held: SplitOrder): Promise<SplitOrder> {
    const read = await splitRepository.readOrder(orderId);
    const order = { ...read, totalAmount: read.totalAmount ?? held.totalAmount };
    store.setState({ order });
    void settleRequests(order);
    return order;
  }

  async function closeIfCovered(held: SplitOrder): Promise<void> {
    const order = await readAgain(held);
    if (order.paid || !isCovered(order)) return;
    await splitRepository.markOrderPaid(orderId);
    await readAgain(order);
  }

  async function pay(order: SplitOrder, amount: number, tender: SplitTender): Promise<void> {
    const outcome = await charger.collect({
      order,
      tender,
      payload: buildAmountCheckPayload(order, amount),
      onTerminal: {
        splitCheckId: rememberedCheck?.amount === amount ? rememberedCheck.id : undefined,
        onSplitCheckSaved: (id) => (rememberedCheck = { amount, id }),
      },
    });
    if (outcome === 'canceled') return;
    rememberedCheck = null;
    const kind = tender === 'cash' ? 'Cash' : 'Card';
    store.setState({ amountText: '', message: `${kind} payment of ${dollarText(amount)} recorded.` });
    try {
      await closeIfCovered(order);
    } catch {
      // The money is taken, so this is no failed payment. But the balance isn't known, and can't be charged.
      store.setState({ order: null });
    }
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    charger,

    start() {
      void load();
      return loads.cancel;
    },

    /** After another register's payment, say. What was typed stays. */
    async reload(): Promise<void> {
      if (store.getState().charging) return;
      charger.dismissFailure();
      await load();
    },

    setAmountText(amountText: string): void {
      if (!store.getState().charging) store.setState({ amountText });
    },

    async handleCharge(tender: SplitTender): Promise<void> {
      const { order, amountText, charging } = store.getState();
      if (!order || charging || !canSplit()) return;
      const { amount, refusal } = amountFigures(order, amountText);
      if (refusal) return void tell(refusal.title, refusal.message);

      // The last payment's "recorded" must not stand beside this one's failure.
      store.setState({ charging: tender, message: null });
      try {
        await pay(order, amount, tender);
      } catch (error) {
        charger.showFailure(error);
      } finally {
        store.setState({ charging: null });
      }
    },

    async handleGoBack(): Promise<void> {
      const { order, charging } = store.getState();
      if (charging) return;
      if (!order || isComplete(order) || balanceOf(order).paidAmount <= 0) return leave();
      const isConfirmed = await askToConfirm({
        title: 'Partial Payment',
        message: 'You have made a partial payment. The order will be saved and remaining payment can be done later.',
        confirm: 'OK',
      });
      if (isConfirmed) leave();
    },
  };
}
