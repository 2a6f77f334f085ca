import { failureMessage } from '@brivel/core/values';

/** The failure's own message, unless it is too long to be a sentence meant for people. */
export function briefMessage(error: unknown, shorterThan: number, fallback: string): string {
  const message = failureMessage(error, fallback);
  return message.length < shorterThan ? message : fallback;
}
