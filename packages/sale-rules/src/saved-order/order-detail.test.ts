import { expect, test } from 'vitest';
import { buildOrderDetail, type LegacyOrderLine } from './order-detail';

const MARKS = { bundleId: 8, bundleGroupId: 'bundle-8-1', bundleQuotedTotal: 20, allocatedUnitPrice: 7 };
const CHILD: LegacyOrderLine = { productId: 1, name: 'Taco', qty: 1, unitPrice: 7, lineType: 'bundle_child', ...MARKS };

test.each([{}, { bundleSlotId: 2, bundleOptionId: 3 }])('an item of a bundle is sold with %j', (slot) => {
  expect(buildOrderDetail({ ...CHILD, ...slot }, true)).toMatchObject({ ...MARKS, ...slot });
});

test.each<Partial<LegacyOrderLine>>([
  { bundleSlotId: 2 },
  { bundleOptionId: 3 },
  { bundleGroupId: ' ' },
  { bundleQuotedTotal: undefined },
  { lineType: 'product' },
])('a selection with %o is incomplete', (change) => {
  expect(() => buildOrderDetail({ ...CHILD, ...change }, true)).toThrow('Bundle selection for Taco is incomplete.');
});
