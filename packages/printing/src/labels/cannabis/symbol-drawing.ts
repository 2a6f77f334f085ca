import { clamp } from '@brivel/core/values';
import { UNIVERSAL_SYMBOL_ROWS } from '../art/universal-symbol-rows';
import { dotsOf, drawBitmap, graphicField, quarterTurned, type Bitmap } from '../zpl/bitmap';
import { SYMBOL_MARKERS } from './universal-symbol';

export const UNIVERSAL_SYMBOL_HEX = UNIVERSAL_SYMBOL_ROWS.join('');
export const UNIVERSAL_SYMBOL_WIDTH = 168;
export const UNIVERSAL_SYMBOL_HEIGHT = 161;
/** Not used in the app. */
export const UNIVERSAL_SYMBOL_BYTES_PER_ROW = 21;

/** Below a half, so that thin strokes survive on the smallest label. */
const INKED_SHARE = 0.42;

const masterDot = dotsOf({ width: UNIVERSAL_SYMBOL_WIDTH, height: UNIVERSAL_SYMBOL_HEIGHT, hex: UNIVERSAL_SYMBOL_HEX });
const rendered = new Map<number, Bitmap>();

/** The master's dots under one dot of a picture of `size` dots, each with its overlap in 1 / size of a master dot. */
function overlaps(at: number, size: number, masterSize: number): [number, number][] {
  const [from, to] = [at * masterSize, (at + 1) * masterSize];
  const found: [number, number][] = [];
  for (let dot = Math.floor(from / size); dot * size < to; dot++) {
    found.push([dot, Math.min(to, (dot + 1) * size) - Math.max(from, dot * size)]);
  }
  return found;
}

function shrunk(width: number): Bitmap {
  const height = Math.round((UNIVERSAL_SYMBOL_HEIGHT * width) / UNIVERSAL_SYMBOL_WIDTH);
  const rows = Array.from({ length: height }, (_, row) => overlaps(row, height, UNIVERSAL_SYMBOL_HEIGHT));
  const columns = Array.from({ length: width }, (_, column) => overlaps(column, width, UNIVERSAL_SYMBOL_WIDTH));
  return drawBitmap(width, height, (row, column) => {
    let inked = 0;
    for (const [masterRow, high] of rows[row] ?? []) {
      for (const [masterColumn, wide] of columns[column] ?? []) {
        if (masterDot(masterRow, masterColumn)) inked += high * wide;
      }
    }
    return inked / (UNIVERSAL_SYMBOL_WIDTH * UNIVERSAL_SYMBOL_HEIGHT) >= INKED_SHARE;
  });
}

function symbolBitmap(wanted: number): Bitmap {
  const width = clamp(Math.round(wanted), 8, 224);
  const bitmap = rendered.get(width) ?? shrunk(width);
  rendered.set(width, bitmap);
  return bitmap;
}

/** No caller in the app. */
export const renderUniversalSymbol = (width: number): string => symbolBitmap(width).hex;

/** No caller in the app. */
export const rotateUniversalSymbol = (hex: string, width: number, height: number): Bitmap =>
  quarterTurned({ hex, width, height });

export function materializeUniversalSymbol(zpl: string, scale = 1): string {
  const dots = (value: string) => Math.round(Number(value) * scale);
  return zpl.replace(SYMBOL_MARKERS, (_, x: string, y: string, size: string, quarterTurns: string) => {
    const upright = symbolBitmap(dots(size));
    return graphicField(dots(x), dots(y), quarterTurns === '1' ? quarterTurned(upright) : upright);
  });
}
