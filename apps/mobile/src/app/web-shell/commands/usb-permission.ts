/*
 * Asks Android for access to one USB printer and turns the outcome, a missing method or a rejected
 * call included, into an answer with `granted`.
 */
import { errorMessage } from '@brivel/core/values';
import { getBrivelEscPosPrinter } from '@brivel/printing';

export async function requestUsbPermission(vendorId: number, productId: number) {
  const printers = getBrivelEscPosPrinter();
  if (!printers?.ensureUsbPermission) {
    const message =
      'This installed Brivel app cannot ask Android for USB access. Update the app, then print once to allow the printer.';
    return { granted: false, message };
  }
  try {
    const answer: unknown = await printers.ensureUsbPermission(vendorId, productId);
    // The answer is untyped, so only a strict true counts as consent.
    return { granted: answer === true };
  } catch (error) {
    return { granted: false, message: errorMessage(error, 'Android did not allow USB access.') };
  }
}
