import { device, type LookedUpCharge } from '@brivel/device';
import { ensureStripeTerminalInitialized } from '../terminal/card-terminal';
import { isApproved, lacksCard } from '../terminal/intent-status';
import { findAttempt } from '../terminal/reader-attempts';
import { readerHoldsPayments } from '../terminal/held-payments';
import { LONGEST_CHARGE_MS, type StripeOfflinePayment } from './card-record';

/** What became of a card whose answer was lost. "unknown" while Stripe is out of reach, or still at it. */
export async function askStripe(card: StripeOfflinePayment): Promise<LookedUpCharge> {
  const attempt = await findAttempt(card.localPaymentIntentId);
  const { clientSecret, publishableKey } = attempt ?? {};
  if (clientSecret && publishableKey) {
    const mayBeCharging = card.storedAt > device.clock.now() - LONGEST_CHARGE_MS;
    return device.keyedCard.lookUp({ publishableKey, clientSecret, mayBeCharging });
  }
  // The reader may have stored the card, and uploads it only now.
  if (!device.cardReader.isInitialized()) await ensureStripeTerminalInitialized();
  if (!clientSecret) return 'unknown';
  const { paymentIntent } = await device.cardReader.retrievePaymentIntent(clientSecret);
  if (!paymentIntent) return 'unknown';
  if (isApproved(paymentIntent)) return 'approved';
  if (paymentIntent.status === 'canceled') return 'turned down';
  return lacksCard(paymentIntent) && !(await readerHoldsPayments()) ? 'turned down' : 'unknown';
}
