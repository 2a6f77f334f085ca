import type { CardAnswer, LookedUpCharge } from './cards.types';

/** Staff stand and wait for the answer. */
const LONGEST_WAIT_MS = 10_000;

const CHARGED = /^(succeeded|requiresCapture)$/i;
/** Any other, such as "processing", may still end either way. */
const NOT_CHARGED = /^(requires(PaymentMethod|Confirmation|Action)|canceled)$/i;

/** `readStatus` asks the card provider for the payment's status. */
export async function lookUpCharge(readStatus: () => Promise<string | undefined>): Promise<LookedUpCharge> {
  const status = await new Promise<string>((resolve) => {
    const timer = setTimeout(() => resolve(''), LONGEST_WAIT_MS);
    const settle = (found = '') => {
      clearTimeout(timer);
      resolve(found);
    };
    readStatus().then(settle, () => settle());
  });
  if (CHARGED.test(status)) return 'approved';
  return NOT_CHARGED.test(status) ? 'turned down' : 'unknown';
}

/**
 * The answer of one step with a typed card, without its error if the card has been charged. The answer of a charge may be
 * lost, and every later step is then refused because the payment has its money: read as "not charged", the customer would
 * pay twice.
 */
export async function unlessCharged(
  answer: CardAnswer,
  readStatus: () => Promise<string | undefined>,
): Promise<CardAnswer> {
  if (!answer.error || answer.error.code === 'Canceled') return answer;
  const charge = await lookUpCharge(readStatus);
  if (charge === 'approved') return {};
  return charge === 'turned down' ? answer : { error: { ...answer.error, isInDoubt: true } };
}
