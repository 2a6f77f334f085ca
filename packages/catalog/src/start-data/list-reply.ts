import { asList } from '@brivel/core/values';

/** No content is an empty list. Anything else, such as a Wi-Fi's login page, must not pass for one. */
export const isListReply = (reply: unknown): boolean => reply == null || Array.isArray(reply);

export function listReply<Entry>(reply: readonly Entry[] | null | undefined, failure: string): Entry[];
export function listReply(reply: unknown, failure: string): unknown[];
export function listReply(reply: unknown, failure: string): unknown[] {
  if (!isListReply(reply)) throw new Error(failure);
  return asList(reply);
}

/**
 * For a page of products, which fills a shelf. No content is none only behind the last page: as the first one it would
 * leave nothing to sell.
 */
export function productPage(reply: unknown, pageIndex: number, failure: string): unknown[] {
  if (reply == null && pageIndex === 0) throw new Error(failure);
  return listReply(reply, failure);
}
