import { toError } from '../../unknown';

/**
 * Why a call of one of our own native modules failed. Expo puts the names of the call and of the exception before the
 * reason, and staff read the message.
 */
export function nativeFailure(cause: unknown): Error {
  const error = toError(cause);
  error.message = error.message.replace(/^[\s\S]*→ Caused by: (?:[\w.]+Exception: )?/, '');
  return error;
}

export const withPlainFailure = <Answer>(call: Promise<Answer>): Promise<Answer> =>
  call.catch((cause: unknown) => {
    throw nativeFailure(cause);
  });
