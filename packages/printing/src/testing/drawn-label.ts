import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import type * as Renderer from 'zpl-renderer-js';
import { prepareZXingModule, readBarcodes } from 'zxing-wasm/reader';

// Neither the renderer nor the scanner is ours, so they don't share our mistakes.

// Loaded by Node itself: imported, its megabytes would pass through the test runner's compiler.
const load = createRequire(import.meta.url);
const { zplToBase64Async }: typeof Renderer = load('zpl-renderer-js');

// Left alone, the scanner fetches its program from the network.
const scanner = readFileSync(load.resolve('zxing-wasm/reader/zxing_reader.wasm'));
prepareZXingModule({ overrides: { wasmBinary: Uint8Array.from(scanner).buffer } });

/** The renderer is told of this many whatever the printer has, so that a dot of the text is a pixel of the picture. */
const DOTS_PER_MM = 8;

/** One label as a PNG, as large as it says that it is. */
export function drawLabel(zpl: string): Promise<Uint8Array> {
  const [, width, length] = /\^PW(\d+)\n\^LL(\d+)/.exec(zpl) ?? [];
  return drawLabelOn(zpl, Number(width), Number(length));
}

/** The first label as a PNG, on stock of this many dots. */
export async function drawLabelOn(zpl: string, width: number, length: number): Promise<Uint8Array> {
  const png = await zplToBase64Async(zpl, width / DOTS_PER_MM, length / DOTS_PER_MM, DOTS_PER_MM);
  return Uint8Array.from(Buffer.from(png, 'base64'));
}

export async function scanLabel(png: Uint8Array): Promise<string[]> {
  return (await readBarcodes(png, { formats: ['Code128'], tryRotate: true })).map(({ text }) => text);
}
