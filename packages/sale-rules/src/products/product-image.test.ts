/*
 * Checks which of a product's links becomes its picture, and when there is none.
 */
import { expect, test } from 'vitest';
import { resolveProductCardImageSrc } from '.';

const BASE = 'https://images.test';

// A relative upload link is passed over, a scheme may be in capitals, and a blank folder or base
// gives null for a relative link.
test.each([
  [{ tempImageUrl: ' //new.test/a', imageLink: 'https://old.test/a' }, null, BASE, '//new.test/a'],
  [{ tempImageUrl: 'a.png', imageLink: 'HTTP://old.test/a' }, null, BASE, 'HTTP://old.test/a'],
  [{ productImages: [{}], productImageList: [{ imageLink: 'a.png' }] }, 'casa', BASE, `${BASE}/casa/a.png`],
  [{ imageLink: 'a.png' }, 'casa', `${BASE}/`, `${BASE}/casa/a.png`],
  [{ imageLink: 'a.png' }, ' ', BASE, null],
  [{ imageLink: 'a.png' }, 'casa', '', null],
])('the picture of %j in the folder %j of %j', (product, bucketName, base, address) => {
  expect(resolveProductCardImageSrc({ bucketName }, product, base)).toBe(address);
});
