/** One bit a dot, as printers take it: each row fills whole bytes, and a byte's highest bit is its leftmost dot. */
export interface Bitmap {
  readonly width: number;
  readonly height: number;
  readonly hex: string;
}

type Dots = (row: number, column: number) => boolean;

export const bytesPerRow = (width: number): number => Math.ceil(width / 8);

export const isWholeHex = (hex: string): boolean => hex.length % 2 === 0 && !/[^\da-f]/i.test(hex);

export function bytesOfHex(hex: string): Uint8Array {
  return new Uint8Array(hex.length >> 1).map((_, at) => Number.parseInt(hex.slice(2 * at, 2 * at + 2), 16));
}

export function dotsOf({ width, hex }: Bitmap): Dots {
  const bytes = bytesOfHex(hex);
  const stride = bytesPerRow(width);
  return (row, column) => ((bytes[row * stride + (column >> 3)] ?? 0) & (0x80 >> (column & 7))) !== 0;
}

export function drawBitmap(width: number, height: number, isPrinted: Dots): Bitmap {
  let hex = '';
  for (let row = 0; row < height; row++) {
    for (let left = 0; left < width; left += 8) {
      let byte = 0;
      for (let bit = 0; bit < 8 && left + bit < width; bit++) if (isPrinted(row, left + bit)) byte |= 0x80 >> bit;
      hex += byte.toString(16).padStart(2, '0');
    }
  }
  return { width, height, hex: hex.toUpperCase() };
}

/** Counter-clockwise, like the text of a turned label. */
export function quarterTurned(bitmap: Bitmap): Bitmap {
  const dot = dotsOf(bitmap);
  return drawBitmap(bitmap.height, bitmap.width, (row, column) => dot(column, bitmap.width - 1 - row));
}

export function graphicCommand({ width, hex }: Bitmap): string {
  const bytes = hex.length / 2;
  return `^GFA,${bytes},${bytes},${bytesPerRow(width)},${hex}^FS`;
}

export const graphicField = (x: number, y: number, bitmap: Bitmap): string => `^FO${x},${y}${graphicCommand(bitmap)}`;
