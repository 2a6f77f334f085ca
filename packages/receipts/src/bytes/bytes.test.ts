/*
 * Checks what the printer would receive, in two ways. Most expectations are stated as text and
 * commands that `printOnPaper` reads back from the bytes; where the layout of a command matters,
 * the numbers themselves are compared. The main case starts from `formatReceiptString`, so it also
 * ties the QR line in the receipt text to the code that turns it into a command.
 */
import { describe, expect, test } from 'vitest';
import {
  buildDrawerKickEscPos,
  buildEscPosFromPlainText,
  buildEscPosQrCodeSegment,
  formatReceiptString,
  parseQrCodeLine,
  templateRender,
  uint8ToBase64,
} from '../index';
import { printOnPaper } from '../testing/paper-printer';
import { atTheRegister, dinner, restaurant } from '../testing/sales';
import { buildStarQrCodeSegment } from './qr-code';

describe('a receipt read back from its bytes', () => {
  const panel = 'https://order.example.com/menú';
  // Longer than 255 bytes, so that both bytes of its length matter.
  const payLink = `https://pay.example.com/${'x'.repeat(300)}`;
  const text = formatReceiptString(dinner, restaurant(42, { dirazeruDivudUrl: panel }), atTheRegister);
  // If the formatter wrote no such line, `below` would be empty and the expected panel code would
  // be missing, so the tests would fail.
  const [above = '', below = ''] = text.split(`[QR:${panel}]\n`);
  const options = { fontScale: 'xlarge', qrCodeData: ` ${payLink} `, openDrawer: true };

  test('in ESC/POS', () => {
    // The link is 324 bytes. With the three bytes before it the command's length is 327, sent as
    // 71 and 1.
    expect(printOnPaper(buildEscPosFromPlainText(text, options), 'escpos')).toEqual([
      '<reset>',
      '<size 2x2>',
      above,
      `<qr ${panel}>`,
      `\n\n${below}`,
      '<size 1x1>',
      '\n\n\n\n',
      `<qr ${payLink}>`,
      '\n\n',
      '<cut>',
      '<drawer 0 25 250>',
    ]);
  });

  test('in Star Line, which has no sizes and no bullet', () => {
    // No size command parts the text from the feed here, so both come back as one piece.
    expect(printOnPaper(buildEscPosFromPlainText(text, { ...options, protocol: 'starline' }), 'starline')).toEqual([
      '<reset>',
      above,
      `<qr ${panel}>`,
      `\n\n${below.replaceAll('•', '*')}\n\n\n\n`,
      `<qr ${payLink}>`,
      '\n\n',
      '<cut>',
      '<drawer 11 55 7>',
    ]);
  });
});

// The emoji is two code units and gives two of the three question marks.
test.each([
  ['a note cannot command the printer', 'a\u001bp\u0000\f\u007f\tb\r', ['ap\tb\r']],
  ['Latin-1 stays, the rest is marked', 'é·€😀', ['é·???']],
  ['what a phone types is spelled out', '“Jalapen\u0303o’s” – hot—very\u00a0…', ['"Jalapeño\'s" - hot-very ...']],
  ['a marker must open its line', ' [QR:a]\nx [QR:b]', [' [QR:a]\nx [QR:b]']],
  ['an empty or open marker is text', '[QR: ]\n[QR:a', ['[QR: ]\n[QR:a']],
  ['what follows a marker on its line is text', '[QR: a ][QR:b]', ['<qr a>', '\n\n[QR:b]']],
  ['two codes in a row', '[QR:a]\n[QR:b]\n', ['<qr a>', '\n\n', '<qr b>', '\n\n']],
])('%s', (_, text, printed) => {
  expect(printOnPaper(buildEscPosFromPlainText(text, { feedLines: 0 }), 'escpos')).toEqual([
    '<reset>',
    ...printed,
    '<cut>',
  ]);
});

// Values out of range are brought into it: a feed of 2.7 gives 2 lines and one of 20 gives 12,
// while a QR size of 20 becomes 16 in ESC/POS and 8 in Star Line.
test.each([
  ['no text', buildEscPosFromPlainText(''), '27 64 27 116 16 10 10 10 10 29 86 1'],
  [
    'double width',
    buildEscPosFromPlainText('', { fontScale: 'large', feedLines: 2.7 }),
    '27 64 27 116 16 29 33 16 29 33 0 10 10 29 86 1',
  ],
  [
    'too long a feed',
    buildEscPosFromPlainText('', { protocol: 'starline', feedLines: 20 }),
    `27 64 ${'10 '.repeat(12)}27 100 3`,
  ],
  [
    'an ESC/POS code',
    buildEscPosQrCodeSegment('A', 20),
    '29 40 107 4 0 49 65 50 0 29 40 107 3 0 49 67 16 29 40 107 3 0 49 69 49 29 40 107 4 0 49 80 48 65 29 40 107 3 0 49 81 48 10 10',
  ],
  [
    'a Star Line code',
    buildStarQrCodeSegment('A', 20),
    '27 29 121 83 48 2 27 29 121 83 49 1 27 29 121 83 50 8 27 29 121 68 49 0 1 0 65 27 29 121 80 10 10',
  ],
  ['a drawer kick in an unknown protocol', buildDrawerKickEscPos('other'), '27 64 27 112 0 25 250'],
  ["a template's drawer kick", templateRender.buildDrawerKickEscPos('starline'), '27 64 10 10 10 27 7 11 55 7'],
])('the exact bytes of %s', (_, bytes, expected) => expect(bytes.join(' ')).toBe(expected));

test('the limit of a QR code counts bytes, not characters', () => {
  // Two bytes each make exactly 4096; the added letter makes 4097.
  const fits = 'é'.repeat(2048);
  expect(printOnPaper(buildEscPosQrCodeSegment(fits), 'escpos')[0]).toBe(`<qr ${fits}>`);
  expect(() => buildEscPosFromPlainText(`[QR:${fits}x]`)).toThrow('Receipt QR data exceeds the supported byte budget.');
});

test('a QR line is read after trimming, up to its last bracket', () => {
  // Inside a whole receipt the first bracket closes the marker instead.
  expect(['  [QR: a]b ] ', '[QR: ]', '[QR:a] b'].map(parseQrCodeLine)).toEqual(['a]b', null, null]);
});

// Lengths 0 to 3 cover the padding, and 4097 leaves one byte for a second chunk. As 4096 is no
// multiple of 3, chunks encoded one by one would put padding in the middle.
test.each([0, 1, 2, 3, 4097, 500_000])('base64 of %i bytes', (length) => {
  const bytes = Uint8Array.from({ length }, (_, index) => index * 37 + 251);
  expect(uint8ToBase64(bytes)).toBe(Buffer.from(bytes).toString('base64'));
});
