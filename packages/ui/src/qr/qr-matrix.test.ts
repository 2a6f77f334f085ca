/*
 * Checks the QR code from end to end: each candidate matrix is painted into a grey image and read
 * back by an independent scanner. Further tests pin the penalties, the choice of mask and the
 * limit in bytes.
 */
import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import { expect, test } from 'vitest';
import { prepareZXingModule, readBarcodes } from 'zxing-wasm/reader';
import { encodeText } from './codewords';
import type { QrMatrix } from './penalty';
import { generateQrCodeMatrix, qrCandidates } from './qr-matrix';

// Left to itself, the reader fetches its code from the network.
const wasm = readFileSync(createRequire(import.meta.url).resolve('zxing-wasm/reader/zxing_reader.wasm'));
// Has to come before the first scan, which would otherwise load the module by itself.
prepareZXingModule({ overrides: { wasmBinary: new Uint8Array(wasm).buffer } });

async function scan(matrix: QrMatrix) {
  // Three pixels to a module, with four modules of border on either side: 21 modules make 87
  // pixels.
  const side = (matrix.length + 8) * 3;
  const moduleAt = (pixel: number) => Math.floor(pixel / 3) - 4;
  // Border pixels fall on a row or column that doesn't exist, and undefined counts as white.
  const pixels = Array.from({ length: side * side }, (_, index) =>
    matrix[moduleAt(Math.floor(index / side))]?.[moduleAt(index % side)] ? 0 : 255,
  );
  // A binary PGM file: a short text header, then one byte for each pixel.
  const greyMap = Buffer.concat([Buffer.from(`P5 ${side} ${side} 255\n`), Buffer.from(pixels)]);
  const [code] = await readBarcodes(greyMap, { formats: ['QRCode'] });
  return { text: code?.text, ...JSON.parse(code?.extra ?? '{}') };
}

const link = (length: number) =>
  'https://a.test/'.concat('0123456789abcdefghijklmnopqrstuvwxyz'.repeat(3)).slice(0, length);

// The lengths sit at the edges of the versions: 14 bytes fill version 1 and 15 need version 2. The
// last text takes 18 bytes and has characters of one, two, three and four bytes.
test.each([
  [link(14), 1],
  [link(15), 2],
  [link(42), 3],
  [link(62), 4],
  [link(63), 5],
  [link(106), 6],
  ['añejo € 🌮 12', 2],
])('a scanner reads "%s" as version %i under every mask, with nothing to correct', async (text, version) => {
  for (const [mask, { matrix }] of qrCandidates(text).entries()) {
    expect(await scan(matrix)).toMatchObject({ text, Version: String(version), ECLevel: 'M', DataMask: mask, UEC: 1 });
  }
});

test('the mask with the least penalty is chosen', () => {
  const candidates = qrCandidates('abc');
  expect(candidates.map(({ penalty }) => penalty)).toEqual([500, 453, 358, 575, 382, 404, 379, 635]);
  expect(generateQrCodeMatrix('abc')).toEqual(candidates[2]?.matrix);
  // No text leaves only mode and length, 64 and 0, before the padding starts.
  expect(encodeText('').codewords.slice(0, 4)).toEqual([64, 0, 236, 17]);
});

test('the limit is in bytes', () => {
  // 106 characters, but "ñ" takes two bytes, which makes 107.
  expect(() => generateQrCodeMatrix(`${link(105)}ñ`)).toThrow('Website URL is too long for this QR code generator.');
});
