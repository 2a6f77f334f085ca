import { textOf } from '@brivel/core/values';

// oxlint-disable-next-line no-control-regex
const PRINTER_COMMANDS = /[\^~\u0000-\u0008\u000b\u000c\u000e-\u001f\u007f]/g;

/** A caret or a tilde in a product's name would start a printer command. */
export const sanitizeZplText = (text: unknown): string => textOf(text).replace(PRINTER_COMMANDS, ' ');

export const END_OF_LABEL = '^XZ';

export const fixedHeader = (width: number, length: number): string =>
  `^XA\n^PW${width}\n^LL${length}\n^LT0\n^MMT\n^FR0\n`;

/** Also resets the origin and the shift that the printer may have been left with. */
export const fittedHeader = (width: number, length: number): string =>
  `^XA\n^PW${width}\n^LL${length}\n^LH0,0\n^LS0\n^LT0\n^MMT\n^FR0\n`;

export type Alignment = 'L' | 'C';

/** The printer wraps a text to the block's width; what exceeds its lines is printed over the last one. */
export interface FieldBlock {
  readonly width: number;
  readonly lines?: number;
  readonly spacing?: number;
  readonly alignment?: Alignment;
}

/** Every text reaches the printer through here, and so is sanitised. */
export function textField(x: number, y: number, font: number, text: unknown, block?: FieldBlock): string {
  const wrap = block ? `^FB${block.width},${block.lines ?? 1},${block.spacing ?? 0},${block.alignment ?? 'L'},0` : '';
  return `^FO${x},${y}${wrap}^A0N,${font},${font}^FD${sanitizeZplText(text)}^FS`;
}

export const boxField = (x: number, y: number, width: number, height: number, thickness: number): string =>
  `^FO${x},${y}^GB${width},${height},${thickness}^FS`;

export function beforeEnd(document: string, fields: string): string {
  const at = document.lastIndexOf(END_OF_LABEL);
  return at < 0 ? document : document.slice(0, at) + fields + document.slice(at);
}

const MAX_JOB_CHARACTERS = 2 ** 25;

/** Copies are spelled out in memory, so a number that would take the app down is refused. */
export function repeatZpl(zpl: string, copies?: number | null): string {
  const count = copies != null && Number.isFinite(copies) ? Math.max(1, Math.floor(copies)) : 1;
  if (count * (zpl.length + 1) > MAX_JOB_CHARACTERS) throw new Error('Too many label copies for one print.');
  return `${zpl}\n`.repeat(count);
}

/** A printer reads "Piñon" in a set of its own unless told. Not for plain text, as not every printer has the command. */
export const declareUtf8 = (zpl: string): string =>
  /[\u0080-\uffff]/.test(zpl) ? zpl.normalize('NFC').replaceAll('^XA', '^XA^CI28') : zpl;

/** The copies as one job for a printer, with one line feed at its end. */
export const zplWithCopies = (zpl: string, copies?: number | null): string =>
  `${repeatZpl(declareUtf8(zpl), copies).trimEnd()}\n`;
