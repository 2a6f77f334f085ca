import type { StarDocument } from '@brivel/device';
import { expect, test } from 'vitest';
import { starCannabisLabelDocument, starDocumentOfLabel, starReceiptDocument } from './star-documents';

const stepsOf = ({ operations = [] }: StarDocument) => operations.map((step) => Object.values(step).join(' '));

test('a receipt prints its QR lines as centred codes between its texts', () => {
  const options = { fontScale: 'large', qrCodeData: ' pay ', feedLines: 4.7, openDrawer: true };
  const document = starReceiptDocument('One\n[QR:]\n [QR:join] \nTwo', options);
  expect(document.openDrawer).toBe(true);
  expect(stepsOf(document).join('|')).toBe(
    'internationalCharacter usa|characterSpace 0|align left|size 2 1|text One\n[QR:]\n|' +
      'align center|qr join 6|feed 1|align left|text Two|align center|qr pay 6|align left|feed 4|cut',
  );
});

test.each([
  [20, 'feed 12'],
  [-1, 'text Hi'],
])('%d feed lines end a receipt with %j', (feedLines, last) => {
  expect(stepsOf(starReceiptDocument('Hi', { feedLines })).at(-2)).toBe(last);
});

const label = {
  name: ' Blue Dream ',
  barcodeId: ' 1234 ',
  thc: '21',
  cbd: '0',
  lotNumber: 'L7',
  harvestDate: '2026-03-01',
};

test('a cannabis label has what is known, its barcode and all twelve warnings', () => {
  const steps = stepsOf(starCannabisLabelDocument(label));
  expect(steps.slice(2, -3).join('|')).toBe(
    'align center|bold true|text Blue Dream\n|bold false|align left|text THC 21%  CBD 0%\n|text Lot: L7\n|' +
      'text Harvest: 03/01/2026  Exp: \n|feed 1|align center|barcode 1234 2 12|feed 1|align left',
  );
  expect(steps.at(-3)).toMatch(/^text Not FDA Approved\n(.+\n){10}NM Poison.+222-1222\.\n$/);
});

test.each([' ', 'A\tB', '9'.repeat(129)])('the barcode %j is refused', (barcodeId) => {
  expect(() => starCannabisLabelDocument({ ...label, barcodeId })).toThrow('requires a valid');
});

test.each([
  [0, 1],
  [NaN, 1],
  [2.9, 2],
  [250, 100],
])('%d copies are %d labels', (copies, labels) => {
  const cuts = (document: StarDocument) => stepsOf(document).filter((step) => step === 'cut').length;
  expect(cuts(starCannabisLabelDocument(label, copies))).toBe(labels);
  expect(cuts(starDocumentOfLabel({ operations: [{ type: 'cut' }] }, copies))).toBe(labels);
});
