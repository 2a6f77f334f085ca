import { splitRepository } from '@brivel/api';
import { createStore } from '@brivel/core';
import { errorMessage, positiveIdOf } from '@brivel/core/values';
import { device } from '@brivel/device';
import {
  collectSplitSquareTerminalPayment,
  refuseIfCardApproved,
  type SplitChargeRequest,
  SquareTerminalPaymentError,
} from '@brivel/payments';
import { buildPartialPayment, type SplitOrder, type SplitTender } from '@brivel/sale-rules';
import { preflightSavedCannabisOrderPayment } from '../cannabis-payment';
import { isCannabisOrder } from '../one-order/order-kind';
import { assertSplitOrderUnchanged } from '../split-guards';

export interface SplitChargerState {
  readonly paymentError: string | null;
  /** There while a Square Terminal asks for the card. */
  readonly readerStop: (() => void) | null;
  readonly stopping: boolean;
}

interface CheckToPay {
  /** As the screen shows it. */
  readonly order: SplitOrder;
  readonly tender: SplitTender;
  readonly payload: SplitChargeRequest['payload'];
  readonly onTerminal: Pick<SplitChargeRequest, 'splitCheckId' | 'onSplitCheckSaved'>;
  /** Goes with a payment that no terminal takes. */
  readonly recordedAs: Parameters<typeof buildPartialPayment>[2];
}

export type SplitCharger = ReturnType<typeof createSplitCharger>;

/** Takes the money of one part of an order, for either way of splitting it. */
export function createSplitCharger(orderId: number) {
  const store = createStore<SplitChargerState>({ paymentError: null, readerStop: null, stopping: false });
  const onReaderActive = (stop?: () => void) => store.setState({ readerStop: stop ?? null, stopping: false });

  return {
    getState: store.getState,
    subscribe: store.subscribe,

    async collect({ order, tender, payload, onTerminal, recordedAs }: CheckToPay): Promise<'paid' | 'canceled'> {
      const fresh = await splitRepository.readOrder(orderId);
      assertSplitOrderUnchanged(order, fresh);
      await refuseIfCardApproved(orderId);
      const storeId = positiveIdOf(fresh.storeId);
      // The first part dispenses the whole order. For the later ones that dispense is only read again.
      if (isCannabisOrder(fresh)) await preflightSavedCannabisOrderPayment({ id: orderId, storeId });

      const result =
        tender === 'card'
          ? await collectSplitSquareTerminalPayment({ orderId, storeId, payload, onReaderActive, ...onTerminal })
          : 'not-square';
      if (result === 'canceled') return 'canceled';
      if (result === 'not-square') {
        await splitRepository.recordPayment(orderId, buildPartialPayment(payload, tender, recordedAs));
      }
      store.setState({ paymentError: null });
      return 'paid';
    },

    showFailure(error: unknown): void {
      const message = errorMessage(error, 'Payment failed. Review the order before retrying.');
      const mayRetry = error instanceof SquareTerminalPaymentError && error.retryAllowed;
      store.setState({ paymentError: message });
      void device.dialogs.show({
        title: 'Payment failed',
        message,
        buttons: [{ text: mayRetry ? 'Review and retry' : 'Review payment', answer: 'review' }],
        dismissAnswer: 'review',
      });
    },
    dismissFailure: () => store.setState({ paymentError: null }),

    stopReader(): void {
      store.setState({ stopping: true });
      store.getState().readerStop?.();
    },
  };
}
