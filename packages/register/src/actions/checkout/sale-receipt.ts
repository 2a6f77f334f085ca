/*
 * Prints receipts and words the outcome for the confirmation on screen. After a sale, the device's
 * settings choose between printing, opening the drawer and doing nothing. On request, the
 * confirmed sale's receipt is printed again. Both kinds of news go through an updater that matches
 * the order id, so a late answer can't mark another order's confirmation.
 */
import { loadAutoPrintEnabled, loadOpenDrawerOnCash, printCustomerReceipt, printService } from '@brivel/printing';
import type { BootstrapSnapshot } from '@brivel/records';
import { getDisplayError } from '../../display-error';
import type { CashConfirmation } from '../../state/sheets';
import type { RestaurantPosActionContext } from '../action-context.types';
import { captureCheckoutIdentity } from './checkout-identity';
import { resolvePostSalePrinterAction } from './post-sale-printer-action';

export interface AutoPrintOptions {
  readonly openDrawer: boolean;
  readonly successMessage: string;
  /**
   * confirmSale recognises a failed receipt by this text followed by a colon, so both places must
   * keep the same form.
   */
  readonly failurePrefix: string;
}

const SENT = 'Receipt sent to printer.';

export const ONLINE_RECEIPT = {
  successMessage: 'Receipt printed automatically.',
  failurePrefix: 'Receipt not printed automatically',
} as const;

/** Prints the receipt or opens the drawer, as the device is set, and says what came of it. Never rejects. */
export async function autoPrintCompletedReceipt(
  orderId: number | null,
  snapshot: BootstrapSnapshot,
  { openDrawer, successMessage, failurePrefix }: AutoPrintOptions,
): Promise<string | null> {
  try {
    // When the caller wants no drawer, the setting isn't read and the value is simply false.
    const [autoPrintEnabled, openDrawerEnabled] = await Promise.all([
      loadAutoPrintEnabled(),
      openDrawer && loadOpenDrawerOnCash(),
    ]);
    const action = resolvePostSalePrinterAction({ autoPrintEnabled, openDrawerEnabled, hasOrderId: Boolean(orderId) });
    if (action === 'open-drawer') {
      const { success, message } = await printService.openCashDrawer('Brivel Receipt');
      return success ? 'Cash drawer opened.' : `Cash drawer did not open: ${message}`;
    }
    // An id of 0 counts as none, like null, so there is nothing to print.
    if (action === 'none' || !orderId) return null;

    // A negative id belongs to a sale made offline: -12 is printed as 'offline-auto-print', 12 as
    // 'native-post-checkout-print'.
    const source = orderId < 0 ? 'offline-auto-print' : 'native-post-checkout-print';
    const { success, message } = await printCustomerReceipt({
      orderId,
      snapshot,
      openDrawer: openDrawerEnabled,
      source,
    });
    return success ? successMessage : `${failurePrefix}: ${message}`;
  } catch (error) {
    return `${failurePrefix}: ${getDisplayError(error)}`;
  }
}

/** Shows the news of a sale's receipt. A slow printer may answer when the next sale's confirmation is open. */
export function receiptNewsOf(context: RestaurantPosActionContext, orderId: number | null) {
  // The updater looks at what is open when the news arrives. When nothing is open it returns that
  // unchanged, so late news never reopens a closed confirmation.
  return (fields: Partial<CashConfirmation>): void =>
    context.setCashConfirmation((shown) => (shown?.orderId === orderId ? { ...shown, ...fields } : shown));
}

/** Prints the confirmed sale's receipt again. */
export async function reprintReceipt(context: RestaurantPosActionContext): Promise<void> {
  const confirmation = context.cashConfirmation;
  // The automatic print sets the same flag when the confirmation opens, so a reprint can't overlap
  // it or another reprint.
  if (!confirmation || confirmation.printingReceipt) return;
  const { orderId } = confirmation;
  const snapshot = context.snapshotRef.current;
  const show = receiptNewsOf(context, orderId);
  if (!orderId || !snapshot) return show({ receiptStatusMessage: 'Receipt is not ready to print yet.' });

  const isSameOperator = captureCheckoutIdentity();
  show({ printingReceipt: true, receiptStatusMessage: null });
  // A rejection is turned into text as well, so the code below runs either way and the printing
  // flag is cleared.
  const outcome = await printCustomerReceipt({ orderId, snapshot, forceReprint: true, openDrawer: false }).then(
    ({ success, message }) => (success ? SENT : `Receipt print failed: ${message}`),
    getDisplayError,
  );
  // The flag must be cleared for a new operator too, or the button would stay blocked. The outcome
  // is for the one who pressed.
  if (!isSameOperator()) return show({ printingReceipt: false });
  show({ printingReceipt: false, receiptStatusMessage: outcome });
  // The register's line may still tell that the first print failed.
  if (outcome === SENT) context.setMessage((line) => (line === confirmation.failedPrintLine ? SENT : line));
}
