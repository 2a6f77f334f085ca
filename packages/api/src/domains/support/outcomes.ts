import { hasHttpStatus } from '../../client';

/** After a 404 (or one of `statuses`) the fallback gives the outcome: a second path, or a fixed value. */
export async function whenNotFound<First, Second>(
  first: Promise<First>,
  fallback: () => Second | Promise<Second>,
  statuses: readonly number[] = [404],
): Promise<First | Second> {
  try {
    return await first;
  } catch (error) {
    if (!hasHttpStatus(error, ...statuses)) throw error;
    return fallback();
  }
}

/** A 404 stays an `ApiHttpError`, with a sentence that says what it means here. */
export async function explainNotFound<Reply>(call: Promise<Reply>, message: string): Promise<Reply> {
  try {
    return await call;
  } catch (error) {
    throw hasHttpStatus(error, 404) ? error.withMessage(message) : error;
  }
}

/** For a call that its caller can do without: any failure, also in building the path, gives null. */
export async function orNull<Reply>(call: () => Promise<Reply>): Promise<Reply | null> {
  try {
    return await call();
  } catch {
    return null;
  }
}

/** For a write whose reply tells the caller nothing. */
export async function withoutReply(call: Promise<unknown>): Promise<void> {
  await call;
}
