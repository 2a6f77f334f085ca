import { asList } from '@brivel/core/values';

/** No content is an empty list. Anything else, such as a Wi-Fi's login page, must not pass for one. */
export const isListReply = (reply: unknown): boolean => reply == null || Array.isArray(reply);

export function listReply<Entry>(reply: readonly Entry[] | null | undefined, failure: string): Entry[];
export function listReply(reply: unknown, failure: string): unknown[];
export function listReply(reply: unknown, failure: string): unknown[] {
  if (!isListReply(reply)) throw new Error(failure);
  return asList(reply);
}
