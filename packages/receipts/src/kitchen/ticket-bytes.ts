/*
 * Encodes a kitchen ticket as bytes for an ESC/POS or a Star Line printer. The ticket's lines
 * arrive already in capitals and wrapped, then are written between a reset with the opening
 * commands and size, and the return to normal size with the cut. Line wrapping and type size are
 * both derived from the same layout and protocol, so a change to one has to suit the other. A
 * protocol other than "starline" gets the ESC/POS colour and opening commands.
 */
import { clamp, numberOr } from '@brivel/core/values';
import {
  appendText,
  characterSizeCommand,
  cutCommand,
  ESC,
  INITIALISE,
  LF,
  lineFeeds,
  SELECT_WINDOWS_1252,
} from '../bytes/commands';
import { mergeReceiptLayoutV1 } from '../layout/merge-layout';
import type { PartialReceiptLayout, ReceiptFontScale } from '../layout/receipt-layout';
import type { AdminOrderPayload } from '../order/admin-order';
import { buildExpandedKitchenLines, type KitchenSurroundings, type KitchenTicketLine } from './ticket-lines';
import { kitchenTypeMultiple, printsRed, type KitchenColors } from './ticket-style';

/** Paper to hang the ticket up by. */
const TOP_SPACE_LINES = 6;

const ESC_POS = {
  opening: [...SELECT_WINDOWS_1252, ESC, 100, TOP_SPACE_LINES],
  red: [ESC, 114, 1],
  black: [ESC, 114, 0],
  spell: (text: string) => text,
};
const STAR_LINE = {
  // Here ESC d cuts the paper instead of feeding it.
  opening: lineFeeds(TOP_SPACE_LINES),
  red: [ESC, 52],
  black: [ESC, 53],
  // No code page is selected, so the ticket's own signs keep to ASCII.
  spell: (text: string) => text.replaceAll('×', 'x').replaceAll('·', '-'),
};

/**
 * Star Line has a single enlargement, double height and width, whatever the multiple. Its off
 * commands undo the two in reverse order.
 */
function enlargement(protocol: string | undefined, multiple: number): { on: number[]; off: number[] } {
  if (protocol === 'starline') return { on: [ESC, 104, 1, ESC, 87, 1], off: [ESC, 87, 0, ESC, 104, 0] };
  if (multiple <= 1) return { on: [], off: [] };
  const steps = multiple - 1;
  // The same step goes into both halves of the byte, one for width and one for height: five times
  // the size gives 4 × 16 + 4 = 68.
  return { on: characterSizeCommand(steps * 16 + steps), off: characterSizeCommand(0) };
}

export function encodeEscPosStyledKitchenLines(
  lines: readonly KitchenTicketLine[],
  colors: KitchenColors,
  protocol: string | undefined,
  fontScale: ReceiptFontScale = 'normal',
): Uint8Array {
  const commands = protocol === 'starline' ? STAR_LINE : ESC_POS;
  const size = enlargement(protocol, kitchenTypeMultiple(protocol, fontScale));
  const bytes = [...INITIALISE, ...commands.opening, ...size.on];
  let isRed = false;
  for (const line of lines) {
    // A colour command is sent only where the colour changes, so neighbouring red lines share one.
    if (printsRed(line, colors) !== isRed) {
      isRed = !isRed;
      bytes.push(...(isRed ? commands.red : commands.black));
    }
    appendText(bytes, commands.spell(line.text));
    bytes.push(LF);
  }
  // A ticket whose last line is red still ends in black.
  if (isRed) bytes.push(...commands.black);
  bytes.push(...size.off, ...cutCommand(protocol));
  return new Uint8Array(bytes);
}

export function buildKitchenTicketEscPos(
  order: AdminOrderPayload,
  _storeName: string | null | undefined,
  layout: PartialReceiptLayout | null | undefined,
  colors: KitchenColors,
  protocol: string | undefined,
  surroundings: KitchenSurroundings,
): Uint8Array {
  const lines = buildExpandedKitchenLines(order, layout, protocol, surroundings);
  return encodeEscPosStyledKitchenLines(lines, colors, protocol, mergeReceiptLayoutV1(layout).kitchenTicketFontScale);
}

/** One enlarged line in capitals, without feed or cut. The scale runs from 1 to 8. No caller in the app. */
export function printLargeText(text: string, scale = 2, protocol = 'escpos'): Uint8Array {
  // Fractions are rounded down before the limits apply, so 2.9 prints as 2 and 0.5 is raised to 1.
  const size = enlargement(protocol, clamp(Math.floor(numberOr(scale, 1)), 1, 8));
  const bytes = [...INITIALISE, ...size.on];
  appendText(bytes, text.toUpperCase());
  return new Uint8Array([...bytes, LF, ...size.off]);
}
