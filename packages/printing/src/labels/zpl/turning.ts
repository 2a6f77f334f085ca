import { FOUR_INCHES } from '../stock/label-stock';

// A label that is wider than the head is laid out lying down and then turned. Swapping each origin's numbers mirrors the
// frame's two ends, while the text inside each field block still reads the right way.

export function turnFields(zpl: string): string {
  return zpl.replace(/\^FO(\d+),(\d+)/g, '^FO$2,$1').replace(/\^(A0|BC)N,/g, '^$1B,');
}

/** Every label in the text, onto a head of that width and a stock of that length. */
export function turnLabels(zpl: string, head: number, along: number): string {
  return turnFields(zpl.replace(/\^PW\d+\n\^LL\d+/g, `^PW${head}\n^LL${along}`));
}

/** A 4-inch frame, or loose fields of one. Symbol markers have no origin command, and stay as they are. */
export function rotateLandscapeZplForGoDex(zpl: string, printWidth: number): string {
  const framed = zpl.replace(/\^PW812\n\^LL\d+/, `^PW${printWidth}\n^LL${FOUR_INCHES}`);
  return turnFields(framed).replace(/\^GB(\d+),(\d+)/g, '^GB$2,$1');
}
