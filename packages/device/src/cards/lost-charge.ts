import type { CardAnswer, CardError, LookedUpCharge } from './cards.types';

/** Staff stand and wait for the answer. */
const LONGEST_WAIT_MS = 10_000;
const ASK_AGAIN_MS = 1000;

const CHARGED = /^(succeeded|requiresCapture)$/i;
/** Any other, such as "processing", may still end either way. */
const NOT_CHARGED = /^(requires(PaymentMethod|Confirmation|Action)|canceled)$/i;

/** The payment as the card provider has it; undefined when it can't be asked. */
type ReadPayment = () => Promise<{ readonly status?: string } | undefined>;

const pause = (milliseconds: number) => new Promise<void>((resolve) => setTimeout(resolve, milliseconds));

/**
 * While `mayBeCharging`, a payment without a card says nothing yet. Nor does the error that it may name: that can be an
 * earlier card's.
 */
export async function lookUpCharge(readPayment: ReadPayment, mayBeCharging = false): Promise<LookedUpCharge> {
  let isOver = false;
  async function ask(): Promise<LookedUpCharge> {
    const { status = '' } = (await readPayment()) ?? {};
    if (CHARGED.test(status)) return 'approved';
    if (!NOT_CHARGED.test(status)) return 'unknown';
    if (!mayBeCharging) return 'turned down';
    await pause(ASK_AGAIN_MS);
    return isOver ? 'unknown' : ask();
  }
  const deadline = pause(LONGEST_WAIT_MS).then((): LookedUpCharge => {
    isOver = true;
    return 'unknown';
  });
  return Promise.race([ask().catch((): LookedUpCharge => 'unknown'), deadline]);
}

export type Step = 'before the charge' | 'charge';

/** While an earlier charge of the same payment is under way. */
const STILL_AT_IT = 'lock_timeout';

/** The card provider's own word on the card, and not a connection that broke off. */
const isRefusal = ({ stripeErrorCode, declineCode, apiError }: CardError) =>
  Boolean(stripeErrorCode || declineCode || apiError) && stripeErrorCode !== STILL_AT_IT;

/**
 * The answer of one step with a typed card, without its error if the card has been charged. The answer of a charge may be
 * lost, and every later step is then refused because the payment has its money: read as "not charged", the customer would
 * pay twice.
 */
export async function unlessCharged(answer: CardAnswer, readPayment: ReadPayment, step: Step): Promise<CardAnswer> {
  const { error } = answer;
  if (!error || error.code === 'Canceled') return answer;
  const charge = await lookUpCharge(readPayment, step === 'charge' && !isRefusal(error));
  if (charge === 'approved') return {};
  return charge === 'turned down' ? answer : { error: { ...error, isInDoubt: true } };
}
