/*
 * Runs whole jobs through `buildZplForPrinter` and checks the resulting ZPL: its size commands,
 * its texts and, for full cannabis labels, a drawn image whose barcode is scanned. Text labels are
 * compared by exact field positions.
 */
import { expect, test } from 'vitest';
import { drawLabel, scanLabel } from '../../testing/drawn-label';
import { flower, GODEX, jobOn, labelsIn, textsIn, ZEBRA } from '../../testing/sample-labels';
import {
  buildPlainTextLabelJob,
  buildRestaurantFoodPrepLabelContent,
  type LabelJob,
  type StoredPrinter,
} from '../index';
import { buildZplForPrinter } from './zpl-for-printer';

const STRIP = { enabled: true };
const legacy: LabelJob = { ...jobOn('2x3', flower()), mediaLayout: 'legacy-landscape-2x3' };

// The last item is the expected width and length. They stay in 203-dpi dots even for the 300-dpi
// printer. A GoDEX gets its 432-dot head as the width, while a bare DT2X model keeps the 508 of
// its stock.
test.each<[string, LabelJob, StoredPrinter, string]>([
  [
    'a finer printer changes nothing',
    jobOn('2x3', flower(), { printerDpi: 300 }),
    { ...ZEBRA, dpi: 300 },
    '^PW406\n^LL609',
  ],
  ['the legacy 2x3 is not turned for GoDEX', legacy, GODEX, '^PW609\n^LL406'],
  ['a DT2X without its make is no GoDEX', jobOn('2.5x4', flower()), { model: 'DT2X' }, '^PW508\n^LL812'],
  ['GoDEX, blank stock', jobOn('2.5x4', flower()), GODEX, '^PW432\n^LL812'],
  ['GoDEX, a strip', jobOn('2.5x4', flower(), STRIP), GODEX, '^PW432\n^LL812'],
  ['ElmCove', jobOn('2.5x4', flower(), { ...STRIP, branding: 'corbelle-elm-cove' }), GODEX, '^PW432\n^LL812'],
  ['ElkTarn', jobOn('2.5x4', flower(), { ...STRIP, branding: 'elk-tarn' }), ZEBRA, '^PW812\n^LL508'],
])('%s: it scans, has the warnings, and neither licence nor symbol', async (_, job, printer, size) => {
  const zpl = buildZplForPrinter(job, printer);
  expect(zpl).toContain(size);
  expect(zpl).not.toMatch(/License|\^MNY|USYMBOL/);
  // Splitting on the graphic command gives two parts when there is one logo, and one part when
  // there is none.
  expect(zpl.split('^GFA,')).toHaveLength(job.stockProfile?.branding ? 2 : 1);
  expect(textsIn(zpl).join(' ')).toContain('(800) 222-1222.');
  expect(await scanLabel(await drawLabel(zpl))).toEqual(['1234567890123456']);
});

test('2x1 is three stickers, and ElmCove rows stay where they are whatever the clearance', () => {
  expect(labelsIn(buildZplForPrinter(jobOn('2x1', flower()), ZEBRA))).toHaveLength(3);
  const branded = jobOn('2.5x4', flower(), { ...STRIP, clearanceInches: 1.25, branding: 'corbelle-elm-cove' });
  expect(buildZplForPrinter(branded, GODEX)).toContain('^FO12,217^FB581,');
});

test('text labels on 4-inch stock stand at fixed places, and drop what has no room', () => {
  const addOns = Array.from({ length: 10 }, (_, at) => ({ addOnModel: { addOnName: `Topping ${at}` } }));
  const item = jobOn('2.5x4', {
    businessType: 'restaurant',
    productModel: { name: 'Pizza' },
    cartDetailsAddOnModelList: addOns,
  });
  // The name and seven toppings fill the eight rows, so the last three toppings are dropped.
  expect(textsIn(buildZplForPrinter(item, GODEX))).toEqual([
    'Name: Pizza',
    ...addOns.slice(0, 7).map((_, at) => `- Topping ${at}`),
  ]);

  const { content } = buildPlainTextLabelJob('1\n\n2\n3\n4\n5\n6\n7\n8', '2.5x4');
  // The width is 812 less two margins of 24 and a strip of 203, which is 561. The blank line and
  // the eighth text are gone.
  expect(buildZplForPrinter(jobOn('2.5x4', content, STRIP))).toContain(
    '^FO24,75^FB561,7,7,C,0^A0N,44,44^FD1\\&2\\&3\\&4\\&5\\&6\\&7^FS',
  );

  // Codes start at 24 + 91 = 115, and three short ones advance 52 each, so TH stands at 271 with
  // its box five dots before it.
  const prep = { ...buildRestaurantFoodPrepLabelContent({ itemName: 'Rice', employeeName: 'Al' }), dayCode: 'TH' };
  expect(buildZplForPrinter(jobOn('2.5x4', prep, STRIP))).toContain(
    '^FO266,307^GB45,33,2^FS^FO271,312^A0N,24,24^FDTH^FS',
  );
});
