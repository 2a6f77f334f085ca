import type { Bitmap } from '../labels/zpl/bitmap';
import { refuse } from './refusal';

export interface Font {
  readonly height: number;
  readonly width: number;
}

export interface Block {
  readonly width: number;
  readonly lines: number;
  readonly spacing: number;
  readonly alignment: 'L' | 'C' | 'R';
}

export interface Box {
  readonly width: number;
  readonly height: number;
  readonly thickness: number;
}

export interface Barcode {
  readonly height: number;
  readonly isReadable: boolean;
}

interface OpenField {
  readonly x: number;
  readonly y: number;
  font: Font;
  block?: Block;
  box?: Box;
  barcode?: Barcode;
  graphic?: Bitmap;
  data?: string;
}

export type Field = Readonly<OpenField & { moduleWidth: number }>;

export interface ReadLabel {
  readonly width: number;
  readonly length: number;
  readonly fields: readonly Field[];
}

const LABEL_BLOCK = /\^XA[^]*?\^XZ/g;
const MOST_DOTS = 8192;

export const labelBlocksOf = (zpl: string): string[] => zpl.match(LABEL_BLOCK) ?? [];

function size(text: string | undefined, name: string): number {
  const dots = Number(text);
  return dots > 0 && dots <= MOST_DOTS ? dots : refuse(name);
}

function coordinate(text: string | undefined): number {
  const dots = Number(text);
  return Number.isFinite(dots) ? dots : refuse('invalid field coordinates');
}

const isDefault = (text: string | undefined, usual: string) => !text || text === usual;

function blockOf([width, lines, spacing, justification, indent]: string[]): Block {
  const alignment = justification || 'L';
  if (alignment !== 'L' && alignment !== 'C' && alignment !== 'R') refuse('justified text');
  if (!isDefault(indent, '0')) refuse('a hanging-indent field block');
  return {
    width: size(width, 'field-block width'),
    lines: size(lines || '1', 'field-block lines'),
    spacing: coordinate(spacing ?? ''),
    alignment,
  };
}

function graphicOf([format, count, , rowBytes, ...data]: string[]): Bitmap {
  if (format !== 'A') refuse('a non-ASCII graphic');
  const bytes = size(count, 'graphic byte count');
  const bytesPerRow = size(rowBytes, 'graphic row width');
  const hex = data.join('');
  if (hex.length !== bytes * 2 || /[^\da-f]/i.test(hex)) refuse('corrupt graphic data');
  return { width: bytesPerRow * 8, height: bytes / bytesPerRow, hex };
}

function boxOf(values: string[]): Box {
  if (!isDefault(values[3], 'B') || !isDefault(values[4], '0')) refuse('a graphic box style');
  const at = (position: number) => size(values[position], `graphic box parameter ${position}`);
  return { width: at(0), height: at(1), thickness: at(2) };
}

function barcodeOf([orientation, height, readable, ...modes]: string[]): Barcode {
  if (orientation !== 'N') refuse('a rotated barcode');
  if (!modes.every((mode) => isDefault(mode, 'N'))) refuse('advanced Code 128 modes');
  return { height: size(height, 'barcode height'), isReadable: isDefault(readable, 'Y') };
}

/** Understands as much of ZPL as our own upright layouts write. */
export function readLabel(zpl: string): ReadLabel {
  const [block] = labelBlocksOf(zpl);
  if (block !== zpl.trim()) refuse('multiple labels or an incomplete ZPL format');

  let [width, length, moduleWidth] = [0, 0, 2];
  let home = { x: 0, y: 0 };
  let font: Font = { height: 30, width: 30 };
  let open: OpenField | undefined;
  const fields: Field[] = [];
  const openField = (otherwise: string) => open ?? refuse(otherwise);

  for (const [, command, rest = ''] of block.slice(3, -3).matchAll(/\^([A-Z\d]{2})([^^]*)/g)) {
    const text = rest.trimEnd();
    const values = text.split(',');
    switch (command) {
      case 'PW':
        width = size(values[0], 'invalid print width');
        break;
      case 'LL':
        length = size(values[0], 'invalid label length');
        break;
      case 'LH':
        home = { x: coordinate(values[0]), y: coordinate(values[1]) };
        break;
      case 'FO':
        if (!isDefault(values[2], '0')) refuse('a non-default field justification');
        if (open) refuse('a field without its ^FS terminator');
        open = { x: home.x + coordinate(values[0]), y: home.y + coordinate(values[1]), font };
        break;
      case 'A0':
        if (values[0] !== 'N') refuse('rotated text');
        font = { height: size(values[1], 'font height'), width: size(values[2], 'font width') };
        if (open) open.font = font;
        break;
      case 'FB':
        openField('a field block without an origin').block = blockOf(values);
        break;
      case 'GF':
        openField('a graphic without an origin').graphic = graphicOf(values);
        break;
      case 'GB':
        openField('a graphic box style').box = boxOf(values);
        break;
      case 'BY':
        moduleWidth = size(values[0], 'barcode module width');
        break;
      case 'BC':
        openField('a barcode without an origin').barcode = barcodeOf(values);
        break;
      case 'FD':
        openField('field data without an origin').data = text;
        break;
      case 'FS':
        if (open) fields.push({ ...open, moduleWidth });
        open = undefined;
        break;
      case 'MM':
        if (text !== 'T') refuse('a print mode other than tear-off');
        break;
      case 'LT':
      case 'LS':
      case 'FR':
        if (text !== '0') refuse(`^${command}${text}`);
        break;
      case 'MN':
      case 'FX':
        break;
      default:
        refuse(`^${command}`);
    }
  }
  if (!width || !length || open) refuse('missing stock dimensions or field terminator');
  return { width, length, fields };
}
