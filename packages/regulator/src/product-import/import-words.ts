/*
 * Turns a failed setup into words for the user and a decision whether the job goes on, and sums up
 * a finished run in one line. The importer's run uses the first for single failures and for the
 * failure of a whole run, and passes the stopping message on to the summary.
 */
import { asRecord, errorMessage, textOf } from '@brivel/core/values';
import type { RldImportJob } from './import.types';

const PRICE_REQUIRED = /production DAV2I products require a price/i;
const NO_LIMIT_BUCKET = /RLD cannabis type or package quantity cannot be mapped to a purchase-limit bucket/i;
/**
 * HTTP's answers for a missing sign-in, a refusal and too many requests.
 */
const STOPPING_STATUSES: readonly unknown[] = [401, 403, 429];

/** `stop` means that the other products would fail in the same way. */
export function rldImportError(error: unknown): { readonly message: string; readonly stop: boolean } {
  // The message in the server's reply outranks the error's own.
  const { responseJson, status } = asRecord(error);
  const body = asRecord(responseJson);
  const message = textOf(body.message) || errorMessage(error, 'The product could not be imported.');
  if (PRICE_REQUIRED.test(message)) {
    return {
      message:
        'This server still requires a price during import. The backend must be updated to support Set Up Later. Retry after the update.',
      stop: true,
    };
  }
  // Tested before the status, so a 403 with this text does not stop the job: it concerns one
  // product.
  if (NO_LIMIT_BUCKET.test(message)) {
    return {
      message:
        'This product needs a purchase-limit mapping for its RLD type or package quantity. Ask an admin to review it, then retry.',
      stop: false,
    };
  }
  return { message, stop: body.code === 'INTERNAL_CONFIGURATION_ERROR' || STOPPING_STATUSES.includes(status) };
}

const counted = (count: number, noun: string) => `${count} ${noun}${count === 1 ? '' : 's'}`;

export function importSummary(
  { succeeded, total, renamed, failures }: RldImportJob,
  stopMessage: string | null,
  deactivationNotice: string,
): string {
  // After a stop its message is shown, even if another product failed first.
  const [firstFailure] = failures;
  const sentences = firstFailure
    ? [
        `${succeeded} of ${total} products imported.`,
        `${failures.length} need attention.`,
        stopMessage ?? firstFailure.message,
      ]
    : [
        `${counted(succeeded, 'product')} imported.`,
        renamed > 0 ? `${counted(renamed, 'product name')} updated.` : '',
        'Missing details will be requested when adding to cart.',
      ];
  // Empty sentences are dropped, so no double spaces appear.
  return [...sentences, deactivationNotice].filter(Boolean).join(' ');
}
