/*
 * Checks that moderation rows are cleaned and dropped as needed, using two replies given in turn.
 */
import { expect, test } from 'vitest';
import { inTurn, scriptedService } from '../testing';
import { createReviewsDomain } from './reviews';

test('the moderation list holds only rows that can be acted on', async () => {
  // The first row falls out because `reviewId` 0 is taken before `id` 8; the text '9' becomes 9.
  const rows = [{ reviewId: 0, id: 8 }, null, { id: '9', message: 'Good', productName: ' ', imageUrls: ['', 'a.png'] }];
  const { client } = scriptedService({ 'GET user/review/moderation': inTurn(rows, { rows }) });
  const reviews = createReviewsDomain(client);
  expect(await reviews.fetchModeration()).toEqual([
    { id: 9, message: 'Good', productId: null, productName: null, orderId: null, imageUrls: ['a.png'] },
  ]);
  // Rows wrapped in an object are not a list, so none are shown.
  expect(await reviews.fetchModeration()).toEqual([]);
});
