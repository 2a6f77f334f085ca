import { asRecord } from '@brivel/core/values';
import { ApiHttpError, hasHttpStatus } from '../client';

/** The request timed out, came too early or too often: none of them tells what became of it. */
const UNDECIDED = [408, 425, 429];

/**
 * The local demo lacks some operations, such as refunds, and says so with a 501. One without this code may come from a
 * gateway, after an earlier send of the same request has been carried out.
 */
const NOT_IN_DEMO = 'LOCAL_DEMO_UNSUPPORTED';

const DUPLICATE = /duplicate.{0,3}(request|idempotency)/i;
const CARRIED_OUT = /already (been )?(processed|handled)/i;

/** What a failing service says when it has nothing to say. */
const BARE = /^(internal (server )?error|no message available)?\W*$/i;
/** Something behind the service didn't answer it in time, and may have done its part. */
const CUT_OFF = /network|abort|timed? ?out/i;

const textsOf = ({ message, responseBody }: ApiHttpError) => `${message} ${responseBody}`;

/** The service has carried out an earlier send under the same key. */
export const wasCarriedOut = (failure: unknown): boolean =>
  failure instanceof ApiHttpError && CARRIED_OUT.test(textsOf(failure));

/**
 * The service has said no, so nothing was done. After any other failure the request may have been carried out: no
 * answer, half an answer, an error of a gateway, another person at the register.
 */
export function wasRefused(failure: unknown): failure is ApiHttpError {
  if (!(failure instanceof ApiHttpError)) return false;
  const { status, responseJson } = failure;
  const isNo =
    (status >= 400 && status < 500 && !UNDECIDED.includes(status)) || asRecord(responseJson).code === NOT_IN_DEMO;
  // A duplicate is refused because an earlier send is at work, or has been carried out.
  return isNo && !DUPLICATE.test(textsOf(failure)) && !wasCarriedOut(failure);
}

/**
 * The service failed, and says why. That is a no only once a look shows that nothing was done: some services refuse this
 * way, and others break off halfway.
 */
export function wasExplained(failure: unknown): failure is ApiHttpError {
  if (!hasHttpStatus(failure, 500)) return false;
  const { status, statusText, message } = failure;
  const isBare = message === `${status} ${statusText}`.trim() || BARE.test(message);
  return !isBare && !CUT_OFF.test(message) && !DUPLICATE.test(textsOf(failure)) && !wasCarriedOut(failure);
}

/** For operations whose failures carry a `code` once they are final: a server's error that has one is a no. */
export function wasRefusedWithCode(failure: unknown): boolean {
  if (!(failure instanceof ApiHttpError) || failure.status < 500) return wasRefused(failure);
  const body = asRecord(failure.responseJson);
  return (body.code ?? asRecord(body.data).code) != null || wasRefused(failure);
}
