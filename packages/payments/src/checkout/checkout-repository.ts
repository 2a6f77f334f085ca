/*
 * Gathers the parts of checkout into one object, from building payloads and saving tickets to
 * preparing cards and recording payments. The work itself sits in the imported functions; what is
 * added here is a preflight that hands back just the order's id, and the choice of a payment flow.
 * A shared instance is made when the module loads, while the tests call the factory for
 * repositories of their own.
 */
import type { RestaurantPosTicket } from '@brivel/records';
import {
  buildAutosendRunningTicketPayload,
  buildCashierCheckoutPayload,
  buildDynamicCheckoutDataList,
  buildSavedRunningTicketPayload,
} from '../ticket';
import {
  prepareCardPresentCheckout,
  prepareManualCardCheckout,
  prepareMobileTerminalCheckout,
} from './card-preparation';
import { createCardRecording } from './card-recording';
import { submitCashCheckout } from './cash-checkout';
import type { CheckoutRequest } from './checkout.types';
import { earnLoyaltyForLostCash, earnLoyaltyForOrder } from './loyalty';
import { submitMockCardCheckout } from './mock-card';
import { ensureOrderForPayment } from './payment-order';
import { syncSavedTicketContext } from './ticket-context';
import { saveCouponTicket, saveRunningTicket } from './ticket-saves';

/** Has the order made and its total checked before a payment method is chosen. Nothing is dispensed yet. */
async function preflightCannabisCheckout({ bootstrap, ticket }: CheckoutRequest): Promise<{ orderId: number }> {
  const { orderId } = await ensureOrderForPayment(bootstrap, ticket, false);
  return { orderId };
}

/**
 * The ticket plays no part in the answer. A debit reader sale with isCard false comes out as cash,
 * and submitCashCheckout then tells the two apart by the selected capability.
 */
const inferPaymentFlow = (_ticket: RestaurantPosTicket, isCard: boolean): 'card_present' | 'cash' =>
  isCard ? 'card_present' : 'cash';

/** How the register turns its ticket into an order and a payment. A failure's message is for the cashier. */
export function createCheckoutRepository() {
  return {
    buildCashierCheckoutPayload,
    buildSavedRunningTicketPayload,
    buildAutosendRunningTicketPayload,
    buildDynamicCheckoutDataList,
    syncSavedTicketContext,
    saveRunningTicket,
    saveCouponTicket,
    preflightCannabisCheckout,
    submitCashCheckout,
    earnLoyaltyForOrder,
    earnLoyaltyForLostCash,
    prepareCardPresentCheckout,
    prepareManualCardCheckout,
    prepareMobileTerminalCheckout,
    submitMockCardCheckout,
    ...createCardRecording(),
    inferPaymentFlow,
  };
}

/**
 * Taken from the factory's return value, so a function added there is in the type without a second
 * edit.
 */
export type CheckoutRepository = ReturnType<typeof createCheckoutRepository>;

export const checkoutRepository = createCheckoutRepository();
