/*
 * Tests the offer lookup with a faked request whose answers each test releases by hand, oldest
 * first. That makes overlapping lookups repeatable, so the tests can check which answer counts,
 * who hears of an error and when the busy flag falls.
 */
import { brivelApi } from '@brivel/api';
import { settle } from '@brivel/api/testing';
import { createStore } from '@brivel/core';
import { offerWith, resolved } from '@brivel/marketing/testing';
import type { EmailOfferResolution } from '@brivel/records';
import { expect, onTestFinished, test, vi } from 'vitest';
import { createEmailOfferLookup } from './email-offer-lookup';

/**
 * Long enough to pass without the manual alias flag, which the short "AB12-CD34" needs.
 */
const CODE = `KQ-${'a'.repeat(22)}`;
const productChoices = [
  { productId: 2, name: 'Churros', available: true },
  { productId: 3, name: 'Flan', available: false },
];
const OFFER = resolved(offerWith({}, { code: CODE }), { productChoices });
const INCOMPLETE = 'Enter the complete offer code from the email and select a store.';

function open(operatingStoreId: number | null = 3) {
  // One entry for each request still open, in the order of asking.
  const waiting: ((answer: EmailOfferResolution | Error) => void)[] = [];
  const resolve = vi
    .spyOn(brivelApi.marketing, 'resolvePersonalOffer')
    .mockImplementation(
      () =>
        new Promise((answer, fail) => waiting.push((given) => (given instanceof Error ? fail(given) : answer(given)))),
    );
  const register = createStore({ operatingStoreId, selectedOrderTypeId: 1 });
  const onError = vi.fn();
  const lookup = createEmailOfferLookup({ register, onError });
  // Without start, a change of order type would not reset the lookup. The stop it returns runs
  // when the test ends.
  onTestFinished(lookup.start());
  async function answerOldest(given: EmailOfferResolution | Error = OFFER) {
    // Settling lets the code after the awaited request run before the test looks at the outcome.
    waiting.shift()?.(given);
    await settle();
  }
  return { lookup, register, resolve, onError, answerOldest };
}

test.each([
  ['no code in the text', 'hello', 3],
  ['a cashier code that was scanned', 'AB12-CD34', 3],
  ['no store', CODE, null],
])('%s is refused without a request', async (_, text, storeId) => {
  const { lookup, resolve, onError } = open(storeId);
  await lookup.lookUp(text);
  expect([onError.mock.calls, resolve.mock.calls]).toEqual([[[INCOMPLETE]], []]);
});

test('a double scan asks once, and a gift is chosen while the sheet stays open but cannot be applied', async () => {
  const { lookup, resolve, answerOldest } = open();
  void lookup.lookUp(CODE, {}, false, 'QR_SCAN');
  // Same code while busy, so it returns at once; the one request keeps the source of the first
  // call.
  void lookup.lookUp(CODE);
  await answerOldest();
  expect(lookup.isCurrentOffer(OFFER)).toBe(true);

  // Product 3 is unavailable and asks nothing. Product 2 asks again and keeps the earlier answer
  // on show, but being busy makes that offer no longer current.
  void lookup.chooseProduct(3);
  void lookup.chooseProduct(2);
  expect([lookup.getState().resolved, lookup.isCurrentOffer(OFFER)]).toEqual([OFFER, false]);
  expect(resolve.mock.calls).toEqual([
    [CODE, 3, 'QR_SCAN', 1, undefined, true],
    [CODE, 3, 'LOOKUP', 1, 2, true],
  ]);
});

test('a lookup overtaken by another order type tells nothing and leaves the newer one busy', async () => {
  const { lookup, register, onError, answerOldest } = open();
  void lookup.lookUp(CODE);
  // The reset clears the busy flag, so the same code may be asked for again.
  register.setState({ selectedOrderTypeId: 2 });
  void lookup.lookUp(CODE);
  // This answers the first lookup, which must neither report its error nor clear the flag of the
  // second.
  await answerOldest(new Error('Old news.'));
  expect(lookup.getState().busy).toBe(true);
  await answerOldest(new Error('Expired.'));
  expect([lookup.getState().busy, onError.mock.calls]).toEqual([false, [['Expired.']]]);
});

test('a follow-up can drop the answer, or take it in the sheet’s place', async () => {
  const { lookup, onError, answerOldest } = open();
  void lookup.lookUp('AB12-CD34', { isCurrent: () => false }, true);
  await answerOldest();
  // The follow-up replaces the review sheet, so nothing is stored as resolved, and its rejection
  // is reported like a failed request.
  void lookup.lookUp(CODE, { onResolved: () => Promise.reject(new Error('Only 1 allowed.')) });
  await answerOldest();
  expect(lookup.getState()).toMatchObject({ resolved: null, busy: false });
  expect(onError.mock.calls).toEqual([['Only 1 allowed.']]);
});
