import { randomBytes } from 'node:crypto';
import { expect, test } from 'vitest';
import { toPlainKey } from './plain-key';
import { createPortablePinHasher } from './portable-pin-hasher';

test("keys fit Android's secure store and stay apart", () => {
  const spelled = ['a:b', 'a_b', 'a_003ab', 'a/b', 'añb', '🧾', '\ud83e'].map(toPlainKey);
  expect(new Set(spelled).size).toBe(spelled.length);
  for (const key of spelled) expect(key).toMatch(/^[\w.-]+$/);
});

test("Android's PIN hash is salted, and matches only the whole hash of that PIN", async () => {
  const hasher = createPortablePinHasher(randomBytes);
  const hashed = await hasher.hash('482916');
  expect(await hasher.hash('482916')).not.toBe(hashed);
  expect(await hasher.matches('482916', hashed)).toBe(true);
  expect(await hasher.matches('482917', hashed)).toBe(false);
  expect(await hasher.matches('482916', hashed.slice(0, -2))).toBe(false);
});
