import { buildReceiptFormattingContext, exampleCannabisOrderForPreview } from '@brivel/receipts';
import { expect, test } from 'vitest';
import { buildPlainTextLabelJob, buildZplForPrinter, parseLabelStockProfile, type LabelJob } from '../../labels';
import { completeCannabisLabelRecord } from '../../labels/jobs/cannabis-defaults';
import { dotsOf } from '../../labels/zpl/bitmap';
import { drawLabel, scanLabel } from '../../testing/drawn-label';
import { flower, GODEX, jobOn, textsIn, ZEBRA } from '../../testing/sample-labels';
import {
  LABEL_SETTINGS,
  LABEL_SNAPSHOT,
  RECEIPT_SNAPSHOT,
  sampleLogo,
  templateOf,
} from '../../testing/sample-templates';
import type { PrintSnapshot, PrintTemplateBlock } from '../template.types';
import { getLegacyTemplateLogoSlot, renderTemplateLabel } from './template-label';
import { renderTemplateOrderReceipt, renderTemplateReceipt } from './template-receipt';

const JOB = jobOn('2x1', flower());
const asset = sampleLogo(200, 100);
const logo = { assetId: asset.id, x: 4, y: 0, width: 100, height: 50 };
const blockOf = (fields: Partial<PrintTemplateBlock>): PrintTemplateBlock => ({
  id: 'b',
  type: 'text',
  x: 0,
  y: 0,
  width: 100,
  height: 40,
  ...fields,
});
const edited = (snapshot: PrintSnapshot, change: Partial<PrintSnapshot>) =>
  templateOf({ ...snapshot, renderer: 'structured-v1', ...change }, [asset]);
const labelWith = (change: Partial<PrintSnapshot>, job: LabelJob = JOB) =>
  renderTemplateLabel(edited(LABEL_SNAPSHOT, change), job, ZEBRA).zpl;
const onStock = (profile: object) => ({ label: { ...LABEL_SETTINGS, stockProfile: parseLabelStockProfile(profile) } });

test('an original prints on the approved stock, whatever the job asks for', () => {
  expect(labelWith({})).toBe(buildZplForPrinter(jobOn('2.5x4', flower()), ZEBRA));
});

test('a structured label has the legal lines below its decorations, and still scans', async () => {
  const seller = blockOf({ type: 'field', field: 'seller', y: 60, width: 400 });
  const zpl = labelWith({ logo, blocks: [seller, blockOf({ text: 'a^XZ~b\\', x: 200 })] });
  expect(zpl).toContain('^FO20,112^FB468,1,0,L,0^A0N,');
  expect(zpl).toContain('^FDLicense: CCD-2024-0123^FS');
  expect(zpl).toMatch(
    /\^FO0,60\^A0N,18,18\^FB400,2,0,L,0\^FDHigh Desert Relief\^FS.*\^FDa XZ b \^FS\^FO4,0\^GFA,650,650,13,ff/,
  );
  expect(await scanLabel(await drawLabel(zpl))).toEqual(['1234567890123456']);
  expect(
    labelWith({
      blocks: [blockOf({ type: 'qr', width: 370, height: 370, text: 'x' })],
      profile: { ...LABEL_SNAPSHOT.profile, heightDots: 1200 },
    }),
  ).toContain('^FO8,8^BQN,2,2^FDLA,x^FS');
});

test('a structured label states the grams typed for it, the stored dates and the lot, as every other label does', () => {
  const product = {
    barcodeId: 'B-7',
    defaultLabelWeight: '1',
    uom: 'oz',
    harvestDate: new Date(2026, 4, 15).getTime(),
    expirationDate: '2027-05-15',
  };
  const settings = { labelPrintType: 'normal', labelTextSize: 'normal', weight: '3.5', manufacturer: 'Mesa' } as const;
  const { cannabis: productCannabisModel } = completeCannabisLabelRecord(product, settings);
  const zpl = labelWith({ logo }, jobOn('2.5x4', flower('', { productCannabisModel })));
  expect(textsIn(zpl)).toEqual(
    expect.arrayContaining(['Weight 3.5g', 'Lot: B-7', 'Harvest: 05/15/2026 Exp: 05/15/2027']),
  );
});

test.each<[string, Partial<PrintSnapshot>, LabelJob?]>([
  ['Label mode is not included', {}, buildPlainTextLabelJob('a', '2x3')],
  ['Duplicate the original', { renderer: 'legacy-v1', logo }],
  ['Required logo asset is unavailable', { logo: { ...logo, assetId: 'cd'.repeat(32) } }],
  ['require 203 DPI', { logo, profile: { ...LABEL_SNAPSHOT.profile, dpi: 300 } }],
  ['require blank stock', { logo, ...onStock({ enabled: true }) }],
  ['Text does not fit its block', { blocks: [blockOf({ text: 'x'.repeat(12) })] }],
  ['Barcode does not fit its block', { blocks: [blockOf({ type: 'barcode', field: 'barcode' })] }],
  ['QR block must allow', { blocks: [blockOf({ type: 'qr', width: 184, height: 200 })] }],
  ['The complete label content does not fit', { blocks: [blockOf({ y: 700 })] }],
  ['no verified branding slot', { logo, ...onStock({ enabled: true, branding: 'elk-tarn' }) }],
])('a label is refused: %s', (message, change, job) => expect(() => labelWith(change, job)).toThrow(message));

test('an uploaded logo takes the place of the branded one, centred and turned as that was', () => {
  const stock = onStock({ enabled: true, branding: 'corbelle-elm-cove', universalSymbol: 'off' });
  const slot = getLegacyTemplateLogoSlot(
    edited(LABEL_SNAPSHOT, stock),
    jobOn('2x3', flower('', { basicInfo: null })),
    GODEX,
  );
  expect(slot).toEqual({ x: 258, y: 35, width: 160, height: 160, rotation: 180 });

  const render = (x: number) =>
    renderTemplateLabel(edited(LABEL_SNAPSHOT, { ...stock, logo: { ...logo, ...slot, x } }), JOB, GODEX).zpl;
  const dot = dotsOf({ width: 160, height: 160, hex: /\^GFA,3200,3200,20,(\w+)/.exec(render(258))?.[1] ?? '' });
  expect([dot(119, 159), dot(80, 80), dot(120, 159), dot(79, 159), dot(119, 79)]).toEqual([
    true,
    true,
    false,
    false,
    false,
  ]);
  expect(() => render(257)).toThrow('Use the locked original logo position and size');
});

test('a receipt begins with the logo and the blocks', () => {
  const blocks = [
    blockOf({ text: 'Welcome' }),
    blockOf({ type: 'separator' }),
    blockOf({ type: 'field', field: 'total' }),
  ];
  const order = { ...exampleCannabisOrderForPreview(), totalAmount: 12.5 };
  const rendered = renderTemplateOrderReceipt(
    edited(RECEIPT_SNAPSHOT, { logo, blocks }),
    order,
    buildReceiptFormattingContext({}),
  );
  const bytes = Buffer.from(rendered.kind === 'bytes' ? rendered.bytes : []);
  expect([...bytes.subarray(0, 12)]).toEqual([27, 64, 29, 118, 48, 0, 13, 0, 50, 0, 0x0f, 0xff]);
  expect(bytes.toString('latin1')).toContain(`Welcome\n${'-'.repeat(32)}\n12.50\n`);
  expect(rendered.provenance.assetHashes).toEqual([asset.pngSha256]);
});

test('a receipt is refused rather than printed without a part, and a page escapes its text', () => {
  const on = (protocol: 'starline' | 'airprint') => ({ logo, profile: { ...RECEIPT_SNAPSHOT.profile, protocol } });
  const render = (change: Partial<PrintSnapshot>, text = '') =>
    renderTemplateReceipt(edited(RECEIPT_SNAPSHOT, change), text);
  expect(() => render({ blocks: [blockOf({ field: 'total' })] })).toThrow('Receipt field total is unavailable');
  expect(() => render(on('starline'))).toThrow('Star Line uploaded images');
  expect(() => render(on('airprint'), 'Pay\n[QR:x]')).toThrow('payment QR codes');
  expect(render(on('airprint'), '<b>')).toMatchObject({ html: expect.stringMatching(/Business logo.*&lt;b&gt;/) });
});
