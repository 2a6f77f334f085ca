import { asRecord } from '@brivel/core/values';
import { ApiHttpError } from '../client';

/** The request timed out, came too early or too often: none of them tells what became of it. */
const UNDECIDED = [408, 425, 429];

/** The service doesn't have this operation. The local demo lacks several, such as refunds. */
const CANNOT = 501;

/** An earlier send of the same request is at work, or has been carried out. */
const OF_A_DUPLICATE = /duplicate.{0,3}(request|idempotency)|already (been )?(processed|handled)/i;
const CARRIED_OUT = /already (been )?(processed|handled)/i;

/**
 * The service has said no, so nothing was done. After any other failure the request may have been carried out: no
 * answer, half an answer, an error of a gateway, another person at the register.
 */
export function wasRefused(failure: unknown): failure is ApiHttpError {
  if (!(failure instanceof ApiHttpError)) return false;
  const { status, message, responseBody } = failure;
  const isNo = status === CANNOT || (status >= 400 && status < 500 && !UNDECIDED.includes(status));
  return isNo && !OF_A_DUPLICATE.test(`${message} ${responseBody}`);
}

/** The service has carried out an earlier send under the same key. */
export const wasCarriedOut = (failure: unknown): boolean =>
  failure instanceof ApiHttpError && CARRIED_OUT.test(`${failure.message} ${failure.responseBody}`);

/** For operations whose failures carry a `code` once they are final: an error of the service's own that has one is a no. */
export function wasRefusedWithCode(failure: unknown): boolean {
  const isCoded =
    failure instanceof ApiHttpError && failure.status >= 500 && asRecord(failure.responseJson).code != null;
  return isCoded || wasRefused(failure);
}
