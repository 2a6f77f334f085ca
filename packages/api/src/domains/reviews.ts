/*
 * Fetches guests' reviews for moderation and sets their status, through the settings domain. Each
 * fetched row is normalized on its own: two possible names for the id and the message are merged,
 * and a row that cannot be addressed becomes null and is filtered out, so one bad row does not
 * cost the list.
 */
import { asList, asRecord, numberOr, textOf, trimmedText } from '@brivel/core/values';
import type { ApiClient } from '../client';
import { Endpoint, type Id } from '../paths';
import { mutation, NO_CACHE, operations, serviceCalls } from './support';

/** A guest's review for the moderation list. What is `unknown` is shown as the service gave it. */
export interface ReviewModerationRow {
  readonly id: number;
  readonly message: unknown;
  readonly rating: unknown;
  readonly productId: unknown;
  /**
   * A name of blanks only counts as none.
   */
  readonly productName: string | null;
  readonly orderId: unknown;
  readonly name: unknown;
  readonly emailId: unknown;
  readonly storeName: unknown;
  readonly likes: unknown;
  readonly createdDate: unknown;
  readonly pointsAwarded: unknown;
  readonly imageUrls: string[];
}

/** Null for a row without a usable id. */
export function normalizeReviewModerationRow(value: unknown): ReviewModerationRow | null {
  const row = asRecord(value);
  // `id` is used only when `reviewId` is null or undefined. A value that is no number becomes 0
  // and is dropped by the next line, as are negative ids.
  const id = numberOr(row.reviewId ?? row.id, 0);
  if (id <= 0) return null;
  return {
    id,
    message: row.comment ?? row.message,
    rating: row.rating,
    productId: row.productId ?? null,
    productName: trimmedText(row.productName) || null,
    orderId: row.orderId ?? null,
    name: row.name,
    emailId: row.emailId,
    storeName: row.storeName,
    likes: row.likes,
    createdDate: row.createdDate,
    pointsAwarded: row.pointsAwarded,
    imageUrls: asList(row.imageUrls).filter(Boolean).map(textOf),
  };
}

export function createReviewsDomain(client: ApiClient) {
  const api = serviceCalls(client, { domain: 'settings' });

  return operations({
    async fetchModeration() {
      // A reply that is not a list gives no rows instead of an error.
      const rows = asList(await api.get(Endpoint.REVIEW_MODERATION, NO_CACHE));
      return rows.map(normalizeReviewModerationRow).filter((row) => row !== null);
    },
    // The new status is part of the URL, so the body is empty.
    setStatus: (id: Id, status: string) =>
      api.patch(Endpoint.REVIEW_STATUS(id, status), {}, mutation('reviewModeration')),
  });
}
