import type { RestaurantPosActionContext } from '../action-context.types';
import type { RestaurantPosCheckoutActions } from '../actions.types';
import { declineCardPayment } from './card-decline';
import { cancelPaymentSheets } from './completed-sale';
import { prepareHostedStripeCheckout } from './open-card-sheet';
import { recordSuccessfulCardPayment } from './complete-card-sale';
import { prepareCashCheckout } from './take-cash';
import { applyLoyaltyReward } from './loyalty-reward';
import { dismissReaderSheet } from './offline-card';
import { preflightCharge } from './preflight';
import { acceptReaderPayment } from './reader-approval';
import { reprintReceipt } from './sale-receipt';

/** From Charge to the recorded payment. */
export function createRestaurantPosCheckoutActions(context: RestaurantPosActionContext): RestaurantPosCheckoutActions {
  return {
    onPreflightCharge: () => preflightCharge(context),
    onChargeStep: context.setChargeStep,
    onApplyLoyaltyReward: (reward) => applyLoyaltyReward(context, reward),
    onPrepareCashCheckout: (tender) => prepareCashCheckout(context, tender),
    onDismissCashConfirmation: () => context.setCashConfirmation(null),
    onPrintCashReceipt: () => reprintReceipt(context),

    onPrepareManualCardCheckout: () => prepareHostedStripeCheckout(context, 'manual_card'),
    onPrepareCardPresentCheckout: () => prepareHostedStripeCheckout(context, 'card_present'),
    onPrepareTapToPayCheckout: () => prepareHostedStripeCheckout(context, 'tap_to_pay'),
    onDismissManualCardPayment: () => cancelPaymentSheets(context),
    onManualCardPaymentSuccess: (intentId) => recordSuccessfulCardPayment(context, intentId, 'manual_card'),
    onDismissTerminalPayment: () => dismissReaderSheet(context),
    onTerminalPaymentDecline: (options) => declineCardPayment(context, options?.preserveOrderForRetry === true),
    onTerminalPaymentSuccess: (paymentId, storedOffline = false, verified = false) =>
      acceptReaderPayment(context, { paymentId, storedOffline, verified }),
  };
}
