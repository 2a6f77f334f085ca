import type { StarDocument, StarOperation } from './star.types';

const ESC = 0x1b;
const GS = 0x1d;
const RS = 0x1e;
const BEL = 0x07;
const LF = 0x0a;
const DOTS_PER_MM = 8;
const ALIGNMENTS = { left: 0, center: 1, right: 2 };
const WINDOWS_1252_PAGE = 32;
/** What that code page holds from 0x80 to 0x9F; it is Latin-1 elsewhere. */
const FROM_0X80 = '€?‚ƒ„…†‡ˆ‰Š‹Œ?Ž??‘’“”•–—˜™š›œ?žŸ';

const codes = (text: string) => Array.from(text, (character) => character.charCodeAt(0));
const within = (value: number, least: number, most: number) => Math.min(most, Math.max(least, Math.floor(value)));

/** A guest's name or note must not be able to give the printer a command, so control characters become blanks. */
function textByte(character: string): number {
  const code = character.codePointAt(0) ?? 0;
  if (code === LF) return LF;
  if (code < 0x20 || (code >= 0x7f && code < 0xa0)) return 0x20;
  if (code <= 0xff) return code;
  const index = FROM_0X80.indexOf(character);
  return index < 0 ? 0x3f : 0x80 + index;
}

function qrCode(value: string, cellSize: number): number[] {
  const data = new TextEncoder().encode(value);
  if (data.length > 7089) throw new Error('The text is too long for a QR code.');
  const qr = [ESC, GS, ...codes('y')];
  return [
    [...qr, ...codes('S0'), 2],
    [...qr, ...codes('S1'), 1],
    [...qr, ...codes('S2'), within(cellSize, 1, 8)],
    [...qr, ...codes('D1'), 0, data.length & 0xff, data.length >> 8, ...data],
    [...qr, ...codes('P')],
  ].flat();
}

function code128(value: string, dots: number, heightMm: number): number[] {
  if (!/^[ -~]+$/.test(value)) throw new Error('A Code 128 barcode takes only plain letters, digits and signs.');
  const [symbology, withText] = [6, 2];
  const size = [within(dots, 2, 4) - 1, within(heightMm * DOTS_PER_MM, 1, 255)];
  // The printer reads "%" as the start of an escape.
  return [ESC, ...codes('b'), symbology, withText, ...size, ...codes(value.replaceAll('%', '%0')), RS];
}

function operationBytes(operation: StarOperation): number[] {
  switch (operation.type) {
    case 'internationalCharacter':
      return [ESC, ...codes('R'), 0];
    case 'characterSpace':
      return [ESC, ...codes(' '), within(operation.value, 0, 15)];
    case 'align':
      return [ESC, GS, ...codes('a'), ALIGNMENTS[operation.value]];
    case 'size':
      return [
        ESC,
        ...codes('W'),
        within(operation.width, 1, 6) - 1,
        ESC,
        ...codes('h'),
        within(operation.height, 1, 6) - 1,
      ];
    case 'bold':
      return [ESC, ...codes(operation.value ? 'E' : 'F')];
    case 'text':
      return Array.from(operation.value.normalize().replaceAll('\r\n', '\n'), textByte);
    case 'qr':
      return qrCode(operation.value, operation.cellSize);
    case 'barcode':
      return code128(operation.value, operation.dots, operation.height);
    case 'feed':
      return codes('\n'.repeat(within(operation.lines, 0, 127)));
    case 'cut':
      return [ESC, ...codes('d'), 3];
  }
}

/** The printable area is left to the printer, whose own setting is the width of its paper. */
export function starLineBytes({ operations, openDrawer }: StarDocument): Uint8Array {
  const start = [ESC, ...codes('@'), ESC, GS, ...codes('t'), WINDOWS_1252_PAGE];
  const paper = operations ? [start, ...operations.map(operationBytes)] : [];
  // The pulse that raw Star Line jobs carry too: its length, the pause after it, and the pulse itself.
  const drawer = openDrawer ? [ESC, BEL, 11, 55, BEL] : [];
  return Uint8Array.from([...paper, drawer].flat());
}
