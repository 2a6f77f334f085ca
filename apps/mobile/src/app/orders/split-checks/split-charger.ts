import { splitRepository, UnansweredRequestError } from '@brivel/api';
import { createStore } from '@brivel/core';
import { errorMessage, positiveIdOf } from '@brivel/core/values';
import { device } from '@brivel/device';
import {
  chargesSplitCards,
  collectSplitSquareTerminalPayment,
  refuseIfCardApproved,
  type SplitChargeRequest,
  SquareTerminalPaymentError,
} from '@brivel/payments';
import { loadPosTestMode, NO_CARD_IN_TEST_MODE } from '@brivel/register';
import { normalizeMobileSavedOrder, type SplitOrder, type SplitTender } from '@brivel/sale-rules';
import { preflightSavedCannabisOrderPayment } from '../cannabis-payment';
import { openDrawerForCash } from '../cash-drawer';
import { isCannabisOrder } from '../order-actions/order-kind';
import { isPartRecorded, type PartPayment, recordPartPayment } from '../order-requests';
import { assertSplitOrderUnchanged } from '../split-guards';

export interface SplitChargerState {
  readonly paymentError: string | null;
  /** The payment may yet be recorded. */
  readonly isInDoubt: boolean;
  /** There while a Square Terminal asks for the card. */
  readonly readerStop: (() => void) | null;
  readonly stopping: boolean;
  /** "Card" charges no card here: another terminal does, and its payment is recorded. */
  readonly recordsCards: boolean;
  /** The last payment was such a card's. */
  readonly hasRecordedCard: boolean;
}

interface PartToPay extends PartPayment {
  /** As the screen shows it. */
  readonly order: SplitOrder;
  readonly onTerminal?: Pick<SplitChargeRequest, 'splitCheckId' | 'onSplitCheckSaved'>;
}

export const failureTitle = (isInDoubt: boolean) => (isInDoubt ? 'Payment not confirmed' : 'Payment failed');

export const CARD_HINT = '“Card” charges no card here. It records one that was charged on another terminal.';

export type SplitCharger = ReturnType<typeof createSplitCharger>;

/** Takes the money of one part of an order, for either way of splitting it. */
export function createSplitCharger(orderId: number) {
  const store = createStore<SplitChargerState>({
    paymentError: null,
    isInDoubt: false,
    readerStop: null,
    stopping: false,
    recordsCards: false,
    hasRecordedCard: false,
  });
  const onReaderActive = (stop?: () => void) => store.setState({ readerStop: stop ?? null, stopping: false });

  function paid(tender: SplitTender, isRecordedHere = true): 'paid' {
    if (tender === 'cash') void openDrawerForCash();
    store.setState({ paymentError: null, hasRecordedCard: tender === 'card' && isRecordedHere });
    return 'paid';
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,

    /** For whoever shows the order that was just read. */
    async readTenders(order: SplitOrder): Promise<void> {
      const storeId = positiveIdOf(order.storeId);
      if (storeId === null) return;
      // The charge asks again, and says what is wrong.
      const chargesCards = await chargesSplitCards(storeId).catch(() => true);
      store.setState({ recordsCards: !chargesCards });
    },

    async collect({ order, onTerminal, ...part }: PartToPay): Promise<'paid' | 'canceled'> {
      const shown = normalizeMobileSavedOrder(order);
      // Below it would pass for the payment of another register.
      if (await isPartRecorded(shown, part)) return paid(part.tender);
      const fresh = await splitRepository.readOrder(orderId);
      assertSplitOrderUnchanged(order, fresh);
      await refuseIfCardApproved(orderId);
      const storeId = positiveIdOf(fresh.storeId);
      const { payload, tender, splitCheckId } = part;
      if (tender === 'card' && storeId && (await loadPosTestMode()) && (await chargesSplitCards(storeId))) {
        throw new Error(NO_CARD_IN_TEST_MODE);
      }
      // The first part dispenses the whole order. For the later ones that dispense is only read again.
      if (isCannabisOrder(fresh)) await preflightSavedCannabisOrderPayment({ ...fresh, id: orderId, storeId });

      const charge = { orderId, storeId, payload, splitCheckId, onReaderActive, ...onTerminal };
      const result = tender === 'card' ? await collectSplitSquareTerminalPayment(charge) : 'not-square';
      if (result === 'canceled') return 'canceled';
      if (result === 'not-square') await recordPartPayment(shown, part);
      return paid(tender, result === 'not-square');
    },

    showFailure(error: unknown): void {
      const message = errorMessage(error, 'Payment failed. Review the order before retrying.');
      const mayRetry = error instanceof SquareTerminalPaymentError && error.retryAllowed;
      const isInDoubt = error instanceof UnansweredRequestError;
      store.setState({ paymentError: message, isInDoubt });
      void device.dialogs.show({
        title: failureTitle(isInDoubt),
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
