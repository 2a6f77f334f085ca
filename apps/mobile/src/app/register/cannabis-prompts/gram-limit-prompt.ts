import { createStore } from '@brivel/core';
import type { Stop } from '@brivel/device';
import { createReactor } from '@brivel/register';
import { findCannabisGapCartLine, parseCannabisGramLimitError, type CannabisGramLimitError } from '@brivel/regulator';
import type { PaneName } from '@brivel/ui';
import type { PaymentFlow } from '../payment/payment-flow';
import type { SaleRegister } from '../sale-register';

interface GramLimitParts {
  readonly register: SaleRegister;
  readonly payment: PaymentFlow;
  readonly showPane: (pane: PaneName) => void;
  readonly openOrder: (orderId: number) => void;
}

/** When the regulator's refusal of too many grams is shown, and where each answer to it leads. */
export function createGramLimitPrompt({ register, payment, showPane, openOrder }: GramLimitParts) {
  const { actions } = register;
  const store = createStore<{ readonly error: CannabisGramLimitError | null }>({ error: null });
  /** The order and the words of the refusal on the register, which stays closed once it was dismissed. */
  let shownKey: string | null = null;

  const dismiss = () => store.setState({ error: null });
  const lineIdOf = (orderDetailId: number, productId: number) =>
    findCannabisGapCartLine(register.getState().ticketCart, orderDetailId, productId).lineId;

  function leaveFor(pane: PaneName): void {
    dismiss();
    payment.closeSheet();
    showPane(pane);
  }

  function closePaymentSheets(): void {
    const { manualCardPayment, terminalPayment, cashConfirmation } = register.getState();
    payment.closeSheet();
    if (manualCardPayment) actions.onDismissManualCardPayment();
    if (terminalPayment) void actions.onDismissTerminalPayment();
    if (cashConfirmation) actions.onDismissCashConfirmation();
  }

  function start(): Stop {
    const reactor = createReactor();
    reactor.follow(register.subscribe);
    reactor.react(
      (view = register.getState()) => [view.error, view.latestOrderId],
      (_, [text, orderId]) => {
        const error = parseCannabisGramLimitError(text);
        const key = error && `${orderId ?? 'unsaved'}:${error.message}`;
        if (key === shownKey) return;
        shownKey = key;
        store.setState({ error });
        if (error) closePaymentSheets();
      },
    );
    return reactor.start();
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,
    start,
    close: () => leaveFor('side'),

    removeOrReplace(orderDetailId: number, productId: number): void {
      actions.onRemoveLine(lineIdOf(orderDetailId, productId));
      leaveFor('main');
    },

    decreaseQuantity(orderDetailId: number, productId: number): void {
      void actions.onDecreaseLine(lineIdOf(orderDetailId, productId));
      dismiss();
      showPane('side');
    },

    authorized({ orderId }: { readonly orderId: number }): void {
      dismiss();
      payment.closeSheet();
      openOrder(orderId);
    },
  };
}
