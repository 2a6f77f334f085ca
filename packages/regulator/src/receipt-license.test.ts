import { signInForTest } from '@brivel/core/testing';
import { expect, test } from 'vitest';
import { createReceiptLicenses } from './receipt-license';

test("a licence is not printed for another business's store with the same id", async () => {
  const { cacheCannabisReceiptLicense, getCachedCannabisReceiptLicense } = createReceiptLicenses();
  await signInForTest({ tenant: 'mesa' });
  cacheCannabisReceiptLicense(3, ' CCD-1 ');
  expect(getCachedCannabisReceiptLicense(3)).toBe('CCD-1');

  await signInForTest({ tenant: 'valley' });
  expect(getCachedCannabisReceiptLicense(3)).toBeUndefined();
});
