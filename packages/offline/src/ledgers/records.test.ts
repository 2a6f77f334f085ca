import { expect, test } from 'vitest';
import { assertCashAmounts, canonicalJson, isNativeOfflineCardId, scrubReceiptCredentials } from '.';

test('the order of members and absent members make no difference, but null does', () => {
  expect(canonicalJson({ b: 1, a: [1, undefined], c: undefined, d: NaN })).toBe('{"a":[1,null],"b":1,"d":null}');
  expect(canonicalJson({ a: null })).not.toBe(canonicalJson({}));
  expect(canonicalJson(undefined)).toBe('null');
});

test('credentials go at any depth and in any case; keys that only contain their names stay', () => {
  const order = { TOKEN: 't', lines: [{ Pin: '1', pineapple: 2, more: { clientSecret: 's', tokens: null } }] };
  expect(scrubReceiptCredentials(order)).toEqual({ lines: [{ pineapple: 2, more: { tokens: null } }] });
  expect(order.TOKEN).toBe('t');
});

test.each([
  [1250, 2000, 700],
  [12.5, 20, 7.5],
  [1250, 1000, -250],
  [NaN, NaN, 0],
])('%d cents paid with %d and %d back is refused', (amountCents, cashTenderedCents, changeDueCents) => {
  expect(() => assertCashAmounts({ amountCents, cashTenderedCents, changeDueCents })).toThrow('must match');
});

test('the ids of card sales have a range of their own', () => {
  const ids = [null, -999_999_999, -1_000_000_000, -1_999_999_999, -2_000_000_000];
  expect(ids.map(isNativeOfflineCardId)).toEqual([false, false, true, true, false]);
});
