/*
 * Judges generated ZPL by its geometry and by its drawn picture, so a label passes only if its
 * texts fit and its barcode reads back. Each test hands a job to expectSound, which builds the
 * ZPL, splits it into labels, has fieldsOf turn the fields into boxes, and checks those boxes
 * before it draws and scans. The tests then look at the returned ZPL for the texts and pictures
 * that their kind of label must carry. fieldsOf depends on the order of commands inside a field,
 * so a change to how fields are written has to be matched there.
 */
import { expect, test } from 'vitest';
import { drawLabel, scanLabel } from '../testing/drawn-label';
import { flower, GODEX, jobOn, labelsIn, NARROW_ZEBRA, textsIn, ZEBRA } from '../testing/sample-labels';
import {
  buildCouponLabelJob,
  buildZplForPrinter,
  CANNABIS_COMPLIANCE_LINES,
  type LabelJob,
  type StoredPrinter,
} from '.';
import { code128Modules } from './zpl/code128';

interface Field {
  readonly kind: 'text' | 'bars' | 'picture';
  readonly data: string;
  readonly x: number;
  readonly y: number;
  /** Along the reading direction, and across it. */
  readonly run: number;
  /**
   * For text this is the font height, one row, whatever the block's width.
   */
  readonly rise: number;
  readonly isTurned: boolean;
}

/**
 * Positions may carry a minus sign: a field pushed past the left or top edge must still be found
 * here, or the edge check would never see it.
 */
function fieldsOf(label: string): Field[] {
  return Array.from(label.matchAll(/\^FO(-?\d+),(-?\d+)(.*?)\^FS/g), ([, left, top, body = '']) => {
    const place = { x: Number(left), y: Number(top), isTurned: /\^(A0|BC)B/.test(body) };
    // The optional >; selects the digit-pair set of Code 128 and is no part of the content, so it
    // is dropped before the modules are counted.
    const data = /\^FD(?:>;)?(.*)/.exec(body)?.[1] ?? '';
    const [, bytes, stride] = /^\^GFA,(\d+),\d+,(\d+)/.exec(body) ?? [];
    // The pictures are about square; their rows are filled up to whole bytes.
    const side = Number(bytes) / Number(stride);
    // Bytes divided by bytes per row gives the number of rows, which also stands for the width. A
    // picture 78 dots wide takes 10 bytes per row, so 780 bytes give 78, where the padded rows
    // would suggest 80.
    if (bytes) return { kind: 'picture', data, ...place, run: side, rise: side };
    const [, bar, height] = /^\^BY(\d+),2,(\d+)/.exec(body) ?? [];
    // The length of the bars follows from their data: modules times the dots per module, so 100
    // modules at 2 dots run 200 dots.
    if (bar) return { kind: 'bars', data, ...place, run: code128Modules(data) * Number(bar), rise: Number(height) };
    const [, width, font] = /^\^FB(\d+),.*\^A0.,(\d+)/.exec(body) ?? [];
    return { kind: 'text', data, ...place, run: Number(width), rise: Number(font) };
  });
}

/**
 * Position is the top left corner even for a turned field, so turning only swaps which side run
 * and rise measure.
 */
const right = (field: Field) => field.x + (field.isTurned ? field.rise : field.run);
const bottom = (field: Field) => field.y + (field.isTurned ? field.run : field.rise);

/**
 * Two boxes collide when they overlap by more than the slack in both directions. A negative
 * overlap is a gap, and boxes that merely touch overlap by 0. Bars that reach 15 dots into a
 * picture's box pass, while 22 dots in both directions fail.
 */
function collide(one: Field, other: Field): boolean {
  // Bars may reach the tip of the symbol's diamond, and a line the blank row below a picture.
  const slack = [one.kind, other.kind].includes('picture') ? ([one.kind, other.kind].includes('bars') ? 21 : 4) : 0;
  const across = Math.min(right(one), right(other)) - Math.max(one.x, other.x);
  const along = Math.min(bottom(one), bottom(other)) - Math.max(one.y, other.y);
  return Math.min(across, along) > slack;
}

/** Each line in its block and then with room to spare: the pictures differ when a line outgrows its block. */
async function everyLineFitsItsBlock(fields: readonly Field[]): Promise<boolean> {
  const lines = fields.filter(({ kind }) => kind === 'text');
  // Lines are stacked 50 dots apart, upright and left-aligned, so extra width cannot move a line
  // that already fits. Two rows are allowed so that an overlong line wraps visibly in the narrow
  // sheet but not in the one with 400 spare dots.
  const sheet = (spare: number) =>
    `^XA\n^PW1200\n^LL${lines.length * 50}\n${lines
      .map(({ run, rise, data }, at) => `^FO0,${at * 50}^FB${run + spare},2,0,L,0^A0N,${rise},${rise}^FD${data}^FS`)
      .join('')}^XZ`;
  return Buffer.from(await drawLabel(sheet(0))).equals(await drawLabel(sheet(400)));
}

/**
 * Checks every label of the job for fields over the edge, collisions and overlong lines, but scans
 * only the first. That scan must yield the expected code and no other. The ZPL is returned for
 * checks of its texts.
 */
async function expectSound(job: LabelJob, printer: StoredPrinter, code: string): Promise<string> {
  const zpl = buildZplForPrinter(job, printer);
  const labels = labelsIn(zpl);
  for (const label of labels) {
    const [, width, length] = /\^PW(\d+)\n\^LL(\d+)/.exec(label) ?? [];
    const fields = fieldsOf(label);
    const leaves = (field: Field) =>
      Math.min(field.x, field.y) < 0 || right(field) > Number(width) || bottom(field) > Number(length);
    // Comparing the filtered list with an empty one makes a failure print the offending fields.
    expect(fields.filter(leaves)).toEqual([]);
    // Fields are told apart by identity, so two equal fields printed on the same spot still count
    // as a collision.
    expect(fields.filter((field) => fields.some((other) => other !== field && collide(field, other)))).toEqual([]);
    expect(await everyLineFitsItsBlock(fields)).toBe(true);
  }
  expect(await scanLabel(await drawLabel(labels[0] ?? ''))).toEqual([code]);
  return zpl;
}

/**
 * Code 128 packs digits in pairs, so these 16 digits need far fewer bars than the 24 mixed
 * characters of TAG. The table also cuts TAG to 21 characters and extends it to 28 to vary the
 * width of the bars.
 */
const DIGITS = '1234567890123456';
const TAG = '1A4060300003F01000001234';
const PORTRAIT = { orientation: 'portrait' } as const;
const STRIP = { enabled: true } as const;
const LEFT = { enabled: true, universalSymbol: 'bottom-left' } as const;
const FINE = { printerDpi: 300 } as const;
const ELK = { enabled: true, branding: 'elk-tarn' } as const;
const ELM = { enabled: true, branding: 'corbelle-elm-cove' } as const;

test.each([
  ['three stickers', '2x1', {}, ZEBRA, DIGITS],
  ['three stickers, turned', '2x1', PORTRAIT, ZEBRA, DIGITS],
  ['turned', '2x3', {}, ZEBRA, 'BC-2026-0001'],
  ['bars too wide for the part beside the symbol', '2x3', PORTRAIT, ZEBRA, 'ABCDEFGHJKL'],
  ['bars that must be lifted above the symbol', '2x3', PORTRAIT, ZEBRA, `${TAG}ABCD`],
  ['turned at 300 dpi', '2x3', FINE, ZEBRA, TAG],
  ['bars that would outgrow the label at 300 dpi', '2x3', { ...PORTRAIT, ...FINE }, ZEBRA, TAG],
  ['a 2-inch head', '2.25x4', LEFT, NARROW_ZEBRA, DIGITS],
  ['the symbol at the left', '2.25x4', { ...LEFT, clearanceInches: 1.25 }, ZEBRA, DIGITS],
  ['the symbol at the left, upright', '2.25x4', { ...LEFT, ...PORTRAIT, clearanceInches: 1.25 }, ZEBRA, TAG],
  ['the strip at the left', '2.25x4', { ...STRIP, corner: 'top-left' }, ZEBRA, TAG.slice(0, 21)],
  ['GoDEX', '2.25x4', STRIP, GODEX, DIGITS],
  ['GoDEX at 300 dpi', '2.5x4', FINE, GODEX, DIGITS],
  ['ElkTarn', '2.5x4', ELK, ZEBRA, DIGITS],
  ['ElkTarn, upright', '2.5x4', { ...ELK, ...PORTRAIT }, ZEBRA, DIGITS],
  ['ElkTarn on GoDEX', '2.5x4', ELK, GODEX, DIGITS],
  ['ElmCove', '2.5x4', ELM, GODEX, DIGITS],
  ['ElmCove at 300 dpi', '2.5x4', { ...ELM, ...FINE }, GODEX, TAG],
] as const)('a compliance label is whole and scans: %s, on %s', async (_, size, profile, printer, code) => {
  const job = jobOn(size, flower(code), profile);
  const zpl = await expectSound(job, printer, code);

  const printed = textsIn(zpl).join(' ');
  // The texts of all labels are searched together, because a job may spread its warnings over
  // several stickers.
  const legal = [...CANNABIS_COMPLIANCE_LINES.map(({ text }) => text), 'License: CCD-2024-0123', 'THC: 21.4%'];
  expect(legal.filter((line) => !printed.includes(line))).toEqual([]);
  // The symbol is one picture and a brand's logo a second. The count is taken per label, so each
  // sticker of a set needs its own symbol.
  const pictures = job.stockProfile?.branding ? 2 : 1;
  for (const label of labelsIn(zpl)) expect(label.match(/\^GFA/g)).toHaveLength(pictures);
});

test.each([
  ['2x1', {}],
  ['2x1', FINE],
])('a barcode label on %s %j scans', async (size, profile) => {
  const zpl = await expectSound(jobOn(size, flower(TAG, { labelPrintType: 'barcode' }), profile), ZEBRA, TAG);
  expect(textsIn(zpl)[0]).toBe('Name: Blue Dream Premium Flower');
});

test.each([
  ['2x3', ZEBRA],
  ['2.25x4', GODEX],
])('a coupon on %s scans with the prefix that the register reads', async (size, printer) => {
  // The code goes in with spaces around it: both the bars and the readable line must show it
  // trimmed, and only the bars carry the prefix.
  const coupon = { businessName: 'Juniper Cafe', name: 'Welcome back', offer: '20% off', terms: ['Ends June 30'] };
  const job = buildCouponLabelJob({ ...coupon, couponCode: ' BACK20 ', includeBarcode: true }, size);
  expect(textsIn(await expectSound(job, printer, 'BRIVEL-COUPON:BACK20'))).toContain('Code: BACK20');
});
