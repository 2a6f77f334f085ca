import { describe, expect, test } from 'vitest';
import { flower, GODEX, jobOn, NARROW_ZEBRA, textsIn, ZEBRA } from '../testing/sample-labels';
import * as labels from '.';
import type { LabelJob, RestaurantLabelContent, StoredPrinter } from '.';

const { buildZplForPrinter, buildZplFromJobRaw } = labels;

const STRIP = { enabled: true } as const;
const ELK = { enabled: true, branding: 'elk-tarn' } as const;
const ELM = { enabled: true, branding: 'corbelle-elm-cove' } as const;
const legacy: LabelJob = { ...jobOn('2x3', flower()), mediaLayout: 'legacy-landscape-2x3' };
const latte: RestaurantLabelContent = {
  businessType: 'restaurant',
  productModel: { name: 'Latte' },
  cartDetailsVariantModelList: [{ childVariantModel: { variantName: 'Large' } }, { childVariantModel: {} }],
  cartDetailsAddOnModelList: [{ addOnModel: { addOnName: 'Oat' } }],
};
const salsa = labels.buildRestaurantFoodPrepLabelContent({
  itemName: 'Salsa',
  employeeName: 'Jo',
  preparedAt: new Date(2026, 5, 8, 0, 5),
  shelfLifeDays: 3,
});
const note = labels.buildPlainTextLabelJob('a\r\n\n b \nc\nd\ne', '').content;
const coupon = labels.buildCouponLabelJob(
  { businessName: 'Cafe', name: 'Hi', offer: '5%', couponCode: 'A', terms: [], includeBarcode: false },
  '',
).content;

/** The frame, the way the text runs, where the first field starts, and whether the GoDEX media command is sent. */
function outline(zpl: string): string {
  const [, width, length, start] = /\^PW(\d+)\n\^LL(\d+).*?\^FO(\d+,\d+)/s.exec(zpl) ?? [];
  return `${width}x${length} ${/\^A0(.)/.exec(zpl)?.[1]} ${start}${zpl.startsWith('^XA\n^MNY\n') ? ' MNY' : ''}`;
}

test.each<[string, LabelJob, StoredPrinter | null, string]>([
  ['no size is 2x3', { content: latte }, ZEBRA, '406x609 B 20,20'],
  ['a preview stays lying down', jobOn('2x3', flower()), null, '609x406 N 20,20'],
  ['portrait 2x1 turns even then', jobOn('2x1', latte, { orientation: 'portrait' }), null, '406x203 B 20,20'],
  ['small stock has no strip', jobOn('2x3', latte, { ...STRIP, orientation: 'portrait' }), ZEBRA, '406x609 N 20,20'],
  ['an unknown size', jobOn('3x5', latte), ZEBRA, '800x2000 N 40,20'],
  ['an unknown size, barcode', jobOn('3x5', flower('1', { labelPrintType: 'barcode' })), ZEBRA, '800x2000 N 20,20'],
  ['an unknown size, licensed', jobOn('3x5', flower()), ZEBRA, '457x812 N 20,20'],
  ['an unknown size, unlicensed', jobOn('3x5', flower('1', { basicInfo: {} })), ZEBRA, '457x812 N 15,30'],
  ['the legacy layout', legacy, ZEBRA, '609x406 N 20,20'],
  ['but not on GoDEX', legacy, GODEX, '406x609 B 20,20'],
  ['a 2-inch head', jobOn('2.25 x 4', flower(), STRIP), NARROW_ZEBRA, '448x812 B 20,20'],
  ['plain 4-inch stock', jobOn('2.5x4', flower()), ZEBRA, '508x812 B 20,20'],
  ['a strip at the left', jobOn('2.5x4', flower(), { ...STRIP, corner: 'top-left' }), ZEBRA, '812x508 N 223,20'],
  ['a strip at the right, turned', jobOn('2.5x4', flower(), STRIP), GODEX, '432x812 B 12,217 MNY'],
  [
    'a strip above',
    jobOn('2.5x4', flower(), { ...STRIP, clearanceInches: 0.75, orientation: 'portrait' }),
    GODEX,
    '432x812 N 20,173 MNY',
  ],
  [
    'text beside a strip',
    jobOn('2.5x4', note, { ...STRIP, corner: 'bottom-left', clearanceInches: 0.5 }),
    ZEBRA,
    '812x508 N 126,22',
  ],
  [
    'the same, turned',
    jobOn('2.5x4', note, { ...STRIP, corner: 'bottom-left', clearanceInches: 0.5 }),
    GODEX,
    '432x812 B 22,24 MNY',
  ],
  ['a coupon', jobOn('2.5x4', coupon, STRIP), ZEBRA, '508x812 B 16,16'],
  ['a coupon on GoDEX', jobOn('2.5x4', coupon, STRIP), GODEX, '432x812 B 16,219 MNY'],
  ['an upright coupon', jobOn('2.5x4', coupon, { ...STRIP, orientation: 'portrait' }), null, '508x812 N 16,219'],
  ['300 dpi by the profile', jobOn('2x1', latte, { printerDpi: 300 }), ZEBRA, '609x305 N 30,30'],
  ['unless the name says 203', jobOn('2x1', latte, { printerDpi: 300 }), { deviceName: 'DPI: 203' }, '406x203 N 20,20'],
])('%s', (_, job, printer, expected) => expect(outline(buildZplForPrinter(job, printer))).toBe(expected));

test.each<[string, LabelJob, StoredPrinter, string[]]>([
  ['"off" is for 4-inch stock', jobOn('2.5x4', flower(), { universalSymbol: 'off' }), GODEX, []],
  ['and not for small stock', jobOn('2x3', flower(), { universalSymbol: 'off' }), ZEBRA, ['295,498']],
  ['the corner survives the turn', jobOn('2x3', flower(), { universalSymbol: 'bottom-left' }), ZEBRA, ['14,498']],
  ['every sticker has one', jobOn('2x1', flower()), ZEBRA, ['349,146', '349,146', '349,146']],
  ['ElkTarn', jobOn('2.5x4', flower(), { ...ELK, corner: 'top-left' }), ZEBRA, ['666,14', '20,400']],
  ['ElkTarn upright', jobOn('2.5x4', flower(), { ...ELK, orientation: 'portrait' }), ZEBRA, ['400,704', '382,14']],
  ['ElkTarn turned', jobOn('2.5x4', flower(), ELK), GODEX, ['14,674', '324,20']],
  ['ElmCove', jobOn('2.5x4', flower(), ELM), GODEX, ['12,696', '258,35']],
  [
    'ElmCove by the store’s name',
    jobOn('2.5x4', flower('1', { basicInfo: { restaurantName: 'Duzorova Zedo-zave' } }), STRIP),
    GODEX,
    ['12,696', '258,35'],
  ],
  ['ElmCove needs an inch', jobOn('2.5x4', flower(), { ...ELM, clearanceInches: 0.75 }), GODEX, ['314,680']],
])('symbol and logo: %s', (_, job, printer, places) => {
  const zpl = buildZplForPrinter(job, printer);
  expect(Array.from(zpl.matchAll(/\^FO(\d+,\d+)\^GFA/g), ([, place]) => place)).toEqual(places);
});

test('ElmCove narrows the rows beside the symbol, names its distributor, and refuses what is too long', () => {
  const zpl = buildZplForPrinter(jobOn('2.5x4', flower('1', { basicInfo: {} }), ELM), GODEX);
  expect(zpl).toContain('^FO12,217^FB471,1,0,L,0^A0B,32,32^FDBlue Dream Premium Flower^FS');
  expect(zpl).toContain('^FO406,217^FB581,1,0,C,0^A0B,12,12^FD1^FS');
  expect(zpl).toContain('^FO216,35^FB160,1,0,C,0^A0B,15,15^FDFollow us on IG^FS');
  expect(textsIn(zpl)).toContain('Distributed by: ELM COVE FARM STALL');
  const long = jobOn('2.5x4', flower('1', { name: 'Blue Dream '.repeat(50) }), ELM);
  expect(() => buildZplForPrinter(long, GODEX)).toThrow('does not fit this printer');
});

test.each<[LabelJob, StoredPrinter, string[]]>([
  [jobOn('2x3', latte), ZEBRA, ['Latte', '- Large - Oat']],
  [jobOn('2.5x4', latte), GODEX, ['Name: Latte', '- Large', '- Oat']],
  [
    jobOn('2x3', salsa),
    ZEBRA,
    ['Salsa', 'Employee: Jo', 'Prepared: 06/08/26 12:05 AM', 'Use by: 06/11/26 12:05 AM', 'Day: TH'],
  ],
  [
    jobOn('2.5x4', { ...salsa, dayCode: 'SU', useByAt: 'never' }),
    GODEX,
    [
      'FOOD PREP LABEL',
      'Item: Salsa',
      'Emp: Jo',
      'Prepared Date: 06/08/26',
      'Prepared Time: 12:05 AM',
      'Use By Date:',
      'Use By Time:',
      'Days: M T W TH F SA [SU]',
    ],
  ],
])('the lines of a text label %#', (job, printer, lines) =>
  expect(textsIn(buildZplForPrinter(job, printer))).toEqual(lines),
);

describe('the fixed layouts', () => {
  test.each<[LabelJob, string]>([
    [jobOn('2x1', note), '^FO18,29^FB364,4,4,C,0^A0N,32,32^FDa\\&b\\&c\\&d^FS'],
    [jobOn('2x3', { ...note, text: '\n' }), '^FO24,51^FB358,11,6,C,0^A0N,40,40^FD ^FS'],
    [jobOn('2.5 x 4', note), '^FO24,49^FB460,14,7,C,0^A0N,44,44'],
    [jobOn('2x3', latte), '^FO24,110^FB358,1,0,L,0^A0N,36,36^FD- Oat^FS^XZ'],
    [jobOn('2x1', salsa), '^FO157,111^GB32,24,2^FS^FO160,116^A0N,15,15^FDTH^FS'],
    [jobOn('2x3', salsa), '^FO179,374^GB39,37,3^FS^FO185,382^A0N,21,21^FDTH^FS'],
    [jobOn('2x3', salsa), '^FO16,90^A0N,21,21^FDItem:^FS^FO106,86^FB284,2,2,L,0^A0N,28,28^FDSalsa^FS'],
    [
      jobOn('3x5', flower('1', { basicInfo: {} })),
      '^FO15,255^FB430,1,0,L,0^A0N,14,14^FDNot FDA Approved^FS^FO15,273^FB430,2',
    ],
  ])('%#', (job, field) => expect(buildZplFromJobRaw(job)).toContain(field));

  test('a coupon has none for other sizes', () =>
    expect(() => buildZplFromJobRaw({ content: coupon })).toThrow('Choose a supported coupon label size.'));
});

test('field texts', () => {
  expect(labels.cannabinoidLines({ thc: 0, thcA: ' ', cbd: '1', cbdA: 2 })).toEqual(['THC: 0%  CBD: 1%', 'CBDA: 2%']);
  const weights = [3.5, '2 lbs', '100MG', '5 grams', null].map((weight) => labels.cannabisWeightValue({ weight }));
  expect(weights).toEqual(['3.5g', '2 lbs', '100MG', '5 gramsg', '']);
  expect(labels.cannabisLotValue({ barcodeId: '', lotNumber: ' L1 ' })).toBe('L1');
});

test.each<[StoredPrinter, boolean, number, number]>([
  [{ brand: ' GoDEX ', model: 'RT230' }, true, 508, 203],
  [{ model: 'DT2x', labelDpi: 300, dpi: 203 }, true, 432, 300],
  [{ brand: 'GoDEX', model: 'ZD410' }, true, 508, 203],
  [{ deviceName: 'Bar ZD411 300 dpi' }, true, 448, 300],
  [{ deviceName: 'Zebra 300dpi 203 dpi' }, true, 508, 203],
  [{ deviceName: 'Zebrawood 1300dpi', dpi: '600' }, false, 508, 203],
])('the printer %j', (printer, takesZpl, head, dpi) => {
  expect(labels.isSupportedZplLabelPrinter(printer)).toBe(takesZpl);
  expect(labels.labelPrintHeadWidthDots(printer, 508)).toBe(head);
  expect(labels.resolveLabelPrinterDpi(printer)).toBe(dpi);
});

test('a Star document scans as the regulator’s barcode and names the lot', () => {
  const productCannabisModel = { rldBarCode: ' R1 ', barcodeId: 'B1', thc: 20, weight: '3.5' };
  const document = labels.buildStarLabelDocument(flower('', { productCannabisModel }));
  labels.validateStarLabelDocument(document);
  expect(document.operations).toContainEqual({ type: 'barcode', value: 'R1', height: 12, dots: 2 });
  expect(document.operations).toContainEqual({
    type: 'text',
    value:
      'THC 20%\nNet Weight: 3.5g\nLot: B1\nManufacturer: \nSold By: High Desert Relief\nLicense: CCD-2024-0123\nHarvest:   Exp: \n',
  });
  expect(() => labels.validateStarLabelDocument(labels.buildStarLabelDocument(flower('')))).toThrow('Invalid barcode');
});
