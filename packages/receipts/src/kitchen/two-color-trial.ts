// A fixed ticket that shows whether a kitchen printer can print red.
import { encodeEscPosStyledKitchenLines } from './ticket-bytes';
import { htmlLine, kitchenPage, type KitchenPageOptions } from './ticket-html';
import { blankLines, LINES_TO_THE_CUTTER, plainTextOf, type KitchenTicketLine } from './ticket-lines';
import { DEFAULT_KITCHEN_PRINT_COLOR_CONFIG, printsRed } from './ticket-style';

/**
 * The defaults have red switched off, and printsRed would then refuse every line. The spread makes
 * a changed copy, as the defaults themselves are frozen.
 */
const COLORS = { ...DEFAULT_KITCHEN_PRINT_COLOR_CONFIG, enabled: true };
/**
 * Red lines stand between black ones, so the ticket shows the change to red and the change back.
 * The item kind is one that printsRed never reddens.
 */
const SAMPLES: readonly KitchenTicketLine[] = [
  { text: 'BLACK TEST', kind: 'item' },
  { text: 'RED TEST: TO GO', kind: 'orderType' },
  { text: 'RED TEST: - Green Chile', kind: 'modifier' },
  { text: 'RED TEST: - Cheese', kind: 'modifier' },
  { text: 'BLACK AGAIN', kind: 'item' },
];
/**
 * The blank lines go into the byte and plain text forms; the HTML form uses SAMPLES without them.
 */
const TICKET = [...SAMPLES, ...blankLines(LINES_TO_THE_CUTTER)];

/** No caller in the app. */
export function buildKitchenTwoColorCapabilityTestEscPos(protocol = 'escpos'): Uint8Array {
  return encodeEscPosStyledKitchenLines(TICKET, COLORS, protocol);
}

/** No caller in the app. */
export function formatKitchenTwoColorCapabilityTestPlainText(): string {
  return plainTextOf(TICKET);
}

/** No caller in the app. */
export function formatKitchenTwoColorCapabilityTestHtml(options: KitchenPageOptions = {}): string {
  const rules = [
    'body { padding: 2mm 3mm; box-sizing: border-box; }',
    '.line { font-size: 42px; line-height: 1.12; white-space: pre-wrap; }',
    `.red { color: ${COLORS.redColor}; }`,
  ];
  // A line gets the red class only where printsRed agrees, and the rule above gives that class its
  // color from the same COLORS.
  const lines = SAMPLES.map((line) => htmlLine(line.text, [printsRed(line, COLORS) && 'red']));
  return kitchenPage('Kitchen Red Test', rules, lines, options);
}
