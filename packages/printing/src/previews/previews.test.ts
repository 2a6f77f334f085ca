import { expect, test } from 'vitest';
import { DEFAULT_FOOD_PREP_LABEL_SETTINGS } from '../server-config/food-prep-settings';
import * as previews from '.';

const settings = { ...DEFAULT_FOOD_PREP_LABEL_SETTINGS, plain: { labelSize: '2x1', labelTextSize: 'small' } } as const;
const preparedAt = new Date(2026, 5, 8, 15, 30);

test.each([
  ['abc', '06/15/26', 'M'],
  [2.9, '06/10/26', 'W'],
  [-2, '06/08/26', 'M'],
  [' 400 ', '06/08/27', 'T'],
])('a shelf life of %j ends on %s', (shelfLifeDays, useBy, day) => {
  const content = previews.buildFoodPrepPreviewContent({ itemName: ' ', preparedAt, shelfLifeDays, settings });
  expect(previews.formatFoodPrepPreview(content).split('\n')).toEqual([
    'FOOD PREP LABEL',
    'Item: Sample item',
    'Emp: Employee',
    'Prepared Date: 06/08/26',
    'Prepared Time: 3:30 PM',
    `Use By Date: ${useBy}`,
    'Use By Time: 3:30 PM',
    `Days: M T W TH F SA SU (${day})`,
  ]);
});

test('each kind of label takes its own size from the settings, and the printer’s resolution', () => {
  const zpl = (mode: string, labelDpi = 203) => previews.buildLabelZplPreview({ mode, settings }, { labelDpi }, null);
  expect(zpl('plain')).toMatch(/\^LL203\b[^]*Sample label/);
  expect(zpl('cannabis')).toMatch(/\^LL609\b[^]*Sample item/);
  expect(zpl('plain', 300)).toMatch(/\^LL305\b/);
});

test('a cannabis label names a sample seller only when none is given at all', () => {
  const zpl = (change: Partial<previews.CannabisPreviewInput>) =>
    previews.buildCannabisZplPreview({
      name: ' ',
      barcode: false,
      labelSize: '2.5x4',
      productCannabisModel: previews.sampleCannabisFields(),
      ...change,
    });
  expect(zpl({})).toMatch(/Sample cannabis product[^]*Brivel Cannabis/);
  expect(zpl({ restaurantName: '' })).not.toContain('Brivel Cannabis');
  expect(zpl({ productUrl: '  ' })).toBe(zpl({}));
  expect(zpl({ barcode: true })).not.toBe(zpl({}));
});

test('a dispensary’s receipt shows a licence, and a restaurant’s the way to order online', () => {
  const dispensary = previews.buildReceiptPreviews({ isCannabis: true, restaurantName: ' ', storeName: 'Riverside' });
  expect(dispensary.customer).toMatch(/Riverside[^]*X-123-RETAIL/);
  expect(dispensary.customer).not.toContain('[QR:');

  const restaurant = previews.buildReceiptPreviews({ isCannabis: false, layout: { paperWidthChars: 32 } });
  expect(restaurant.customer).toMatch(/\[QR:https:[^]*\n-{32}\nBrivel\n/);
  expect(restaurant.kitchen).toContain('Printed:');
});
