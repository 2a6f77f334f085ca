/*
 * Takes a split check through quote, confirmation, saving, payment attempt and terminal checkout,
 * in that order, so nothing is saved before the cashier agrees and no card is asked for before the
 * check has an id. The function from `createSplitTerminalCharge` settles store, method and station
 * and passes them on as one `Charge`, which `chargeOnTerminal` hands to the helpers in turn. A set
 * of order ids keeps a second charge of the same order out. A store without a Square method and a
 * declined dialog are results; other obstacles are thrown.
 */
import {
  brivelApi,
  paymentRepository,
  readSquarePaymentAttempt,
  readSquareTerminalCheckout,
  readSquareTerminalDevices,
  splitRepository,
} from '@brivel/api';
import { getCapabilities } from '@brivel/catalog';
import { askToConfirm, getActiveCashierSession } from '@brivel/core';
import { errorMessage } from '@brivel/core/values';
import type { PaymentCapability } from '@brivel/records';
import { plainCentsOf, type SplitCheckPayload } from '@brivel/sale-rules';
import { squareHardwareAllowed } from '../readers';
import { SquareTerminalPaymentError } from './checkout-outcome';
import { CHECK_THE_TERMINAL, followTerminalCheckout } from './terminal-checkout';

export interface SplitChargeRequest {
  readonly orderId: number;
  /** Of the order as it was just read again. */
  readonly storeId: number | null;
  readonly payload: SplitCheckPayload;
  /** A check that is saved already. Without one the charge saves its own. */
  readonly splitCheckId?: number;
  /**
   * Called before the payment attempt is created, also for a check that was saved already, so the
   * caller knows the id even if the payment then fails.
   */
  readonly onSplitCheckSaved?: (splitCheckId: number) => void;
  /** Gets the way to stop the terminal once that asks for a card, and nothing when the charge ends. */
  readonly onReaderActive?: (stop?: () => void) => void;
}

/** No Square Terminal takes this charge; the cashier declined the confirmation; the guest has paid. */
export type SplitChargeResult = 'not-square' | 'canceled' | 'completed';

/**
 * Store and station are fixed before the first step, so a session that changes during the dialog
 * does not move the charge to another terminal.
 */
interface Charge extends SplitChargeRequest {
  readonly storeId: number;
  readonly stationId: number;
  readonly method: PaymentCapability;
}

type Quote = Awaited<ReturnType<typeof quoteCheck>>;

/**
 * Square is recognised by text: either label may contain the word, in any case.
 */
const isSquareReader = ({ active, supportsCardPresent, rawLabel, label }: PaymentCapability) =>
  active && supportsCardPresent && `${rawLabel} ${label}`.toLowerCase().includes('square');

async function findTerminal({ storeId, stationId }: Charge): Promise<string> {
  const terminals = readSquareTerminalDevices(await brivelApi.square.listTerminalDevices(storeId));
  // A terminal paired with another station does not count, even if it is the only one.
  const terminal = terminals.find((candidate) => candidate.stationId === stationId && candidate.status === 'PAIRED');
  if (!terminal) throw new Error('No paired Square Terminal is assigned to this station. Pair one in Settings.');
  return terminal.deviceId;
}

async function quoteCheck({ storeId, orderId, payload, method }: Charge) {
  // Cents keep the sums exact. The total is net of the discount, which is therefore added back:
  // 1000 - 80 - 100 + 0 gives a subtotal of 820.
  const totalCents = plainCentsOf(payload.totalAmount);
  const taxCents = plainCentsOf(payload.taxAmount);
  const tipCents = plainCentsOf(payload.tipAmount);
  const discountCents = plainCentsOf(payload.discountAmount);
  const quote = await paymentRepository.quoteFees({
    storeId,
    orderId,
    // A quote has no place for excise, so the subtotal holds it.
    subtotalCents: totalCents - taxCents - tipCents + discountCents,
    taxCents,
    tipCents,
    discountCents,
    currency: 'USD',
    paymentMethodType: 'card_present',
    paymentMethodLabel: method.rawLabel,
    paymentProvider: 'square',
    useConnectedAccount: true,
    quoteScope: 'REQUESTED_AMOUNT',
  });
  const { quoteId, feeBasisCents, customerChargeTotalCents } = quote;
  // The quote must cover exactly this check: a basis of 1001 for 1000 cents is refused. Ruling out
  // null here also lets the returned total be typed as a number.
  if (!quoteId || feeBasisCents !== totalCents || totalCents <= 0 || customerChargeTotalCents === null) {
    throw new Error('Square payment totals changed. Review the check and try again.');
  }
  return { ...quote, currency: quote.currency ?? 'USD', customerChargeTotalCents, totalCents, tipCents };
}

function cashierConfirms({ customerChargeTotalCents, currency }: Quote): Promise<boolean> {
  // The amount includes the guest's fees, so a check of 10.00 with 0.30 of fees asks for 10.30.
  return askToConfirm({
    title: 'Square Terminal',
    message: `Charge ${(customerChargeTotalCents / 100).toFixed(2)} ${currency} on this station’s Square Terminal?`,
    confirm: 'Pay',
  });
}

async function saveCheck({ orderId, payload, splitCheckId, onSplitCheckSaved }: Charge, quote: Quote): Promise<number> {
  // Quoted fees are in cents and the payload is not, so 30 becomes 0.3; a fee that is missing
  // counts as 0.
  const withFees = {
    ...payload,
    processingFeeAmount: (quote.processingFeeCents ?? 0) / 100,
    platformFeeAmount: (quote.platformFeeExpectedCents ?? 0) / 100,
  };
  // Validation comes first, so a refusal leaves no new check behind. It also runs for a check that
  // is saved already, which is then charged under its old id instead of being created twice.
  await splitRepository.validateCheck(orderId, withFees);
  const id = splitCheckId ?? (await splitRepository.createCheck(orderId, withFees));
  if (!id) throw new Error('The split check could not be saved before payment.');
  onSplitCheckSaved?.(id);
  return id;
}

async function chargeOnTerminal(charge: Charge): Promise<SplitChargeResult> {
  const { storeId, orderId, stationId } = charge;
  // Once an attempt exists, a failure no longer proves that no card was charged, so its message
  // then also sends the cashier to the terminal.
  let reachedTerminal = false;
  try {
    // The terminal is looked up first, so without one the cashier is not asked and no check is
    // saved.
    const deviceId = await findTerminal(charge);
    const quote = await quoteCheck(charge);
    if (!(await cashierConfirms(quote))) return 'canceled';

    // `saveCheck` runs while these arguments are built, hence before the request is sent. Fees are
    // not part of the amount; the attempt refers to them by the quote's id.
    const attempt = await brivelApi.square.createPaymentAttempt(storeId, {
      orderId,
      splitCheckId: await saveCheck(charge, quote),
      stationId,
      channel: 'TERMINAL',
      amountCents: quote.totalCents - quote.tipCents,
      tipCents: quote.tipCents,
      currency: quote.currency,
      feeQuoteId: quote.quoteId,
    });
    reachedTerminal = true;
    const { paymentAttemptId } = readSquarePaymentAttempt(attempt);
    const checkout = await brivelApi.square.createTerminalCheckout(storeId, { paymentAttemptId, deviceId });
    // This returns only for a completed checkout, so no status needs checking afterwards.
    await followTerminalCheckout(storeId, readSquareTerminalCheckout(checkout), charge.onReaderActive);
    return 'completed';
  } catch (error) {
    // These errors already say whether a retry is allowed, which wrapping them would hide.
    if (error instanceof SquareTerminalPaymentError) throw error;
    const message = errorMessage(error, 'Square payment failed.');
    throw new Error(reachedTerminal ? `${message} ${CHECK_THE_TERMINAL}` : message, { cause: error });
  }
}

/** None where a card is charged on another terminal, and its payment only recorded here. */
async function findSquareMethod(storeId: number): Promise<PaymentCapability | undefined> {
  const { tenantName, stationId } = getActiveCashierSession();
  if (!squareHardwareAllowed(tenantName, storeId, stationId)) return undefined;
  return (await getCapabilities(storeId)).find(isSquareReader);
}

/**
 * Makes the same choice of method as the charge, but looks for neither a station nor a paired
 * terminal, so a charge can still fail after `true`.
 */
export const chargesSplitCards = async (storeId: number): Promise<boolean> =>
  (await findSquareMethod(storeId)) !== undefined;

/** Charges one split check on the Square Terminal of the cashier's station; one charge of an order at a time. */
export function createSplitTerminalCharge() {
  const ordersUnderWay = new Set<number>();

  return async (request: SplitChargeRequest): Promise<SplitChargeResult> => {
    const { orderId, storeId } = request;
    if (!storeId) throw new Error('The order is missing its store. Reload it before charging.');
    const method = await findSquareMethod(storeId);
    if (!method) return 'not-square';
    const { stationId } = getActiveCashierSession();
    if (!stationId) throw new Error('Select an active station before taking a Square payment.');

    // No `await` stands between this test and the `add`, so two calls cannot both pass. It is
    // outside the `try`, so a refused call does not release the order of the running one.
    if (ordersUnderWay.has(orderId)) throw new Error('A Square payment is already in progress for this order.');
    ordersUnderWay.add(orderId);
    try {
      return await chargeOnTerminal({ ...request, storeId, stationId, method });
    } finally {
      ordersUnderWay.delete(orderId);
      request.onReaderActive?.();
    }
  };
}

/**
 * Callers of this instance share one set of orders; a separately created function would not see
 * them.
 */
export const collectSplitSquareTerminalPayment = createSplitTerminalCharge();
