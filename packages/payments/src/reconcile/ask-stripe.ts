import { device } from '@brivel/device';
import { ensureStripeTerminalInitialized } from '../terminal/card-terminal';
import { isApproved, lacksCard } from '../terminal/intent-status';
import { findClientSecret } from '../terminal/reader-attempts';
import { readerHoldsPayments } from '../terminal/held-payments';
import type { StripeOfflinePayment } from './card-record';

/** What became of a card whose answer was lost. "unknown" while Stripe is out of reach, or still at it. */
export async function askStripe(card: StripeOfflinePayment): Promise<'approved' | 'turned down' | 'unknown'> {
  const clientSecret = await findClientSecret(card.localPaymentIntentId);
  if (!clientSecret) return 'unknown';
  if (!device.cardReader.isInitialized()) await ensureStripeTerminalInitialized();
  const { paymentIntent } = await device.cardReader.retrievePaymentIntent(clientSecret);
  if (!paymentIntent) return 'unknown';
  if (isApproved(paymentIntent)) return 'approved';
  if (paymentIntent.status === 'canceled') return 'turned down';
  return lacksCard(paymentIntent) && !(await readerHoldsPayments()) ? 'turned down' : 'unknown';
}
