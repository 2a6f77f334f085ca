// No caller in the app.
import { clamp, isFiniteNumber, trimmedText } from '@brivel/core/values';
import { mergeReceiptLayoutV1 } from '../layout/merge-layout';
import type { PartialReceiptLayout } from '../layout/receipt-layout';
import type { AdminOrderPayload } from '../order/admin-order';
import { escapeHtmlText } from '../text/plain-text';
import { buildCompactKitchenLines, enlargedWidth, type KitchenSurroundings } from './ticket-lines';
import { DEFAULT_KITCHEN_PRINT_COLOR_CONFIG, KITCHEN_TYPE_SIZES, printsRed, type KitchenColors } from './ticket-style';

export interface KitchenPageOptions {
  /** 40 to 120; 80 unless given. */
  readonly paperWidthMm?: number | null;
}

/**
 * A blank line gets a non-breaking space, or its div would collapse and the gap would vanish.
 * Quotes are replaced after the other characters, so that the ampersand of their entity isn't
 * escaped again. Class names are written as given, and empty ones are dropped.
 */
export function htmlLine(text: string, classes: readonly (string | false | undefined)[]): string {
  const content = escapeHtmlText(text).replaceAll('"', '&quot;') || '&nbsp;';
  return `<div class="${['line', ...classes].filter(Boolean).join(' ')}">${content}</div>`;
}

/** A page as wide as the paper roll, with room for the cut at its end. */
export function kitchenPage(
  title: string,
  rules: readonly string[],
  lines: readonly string[],
  options: KitchenPageOptions,
): string {
  // Rounded down and then held to the limits: 58.9 gives 58 and 200 gives 120, while null or NaN
  // gives 80.
  const paperMm = isFiniteNumber(options.paperWidthMm) ? clamp(Math.floor(options.paperWidthMm), 40, 120) : 80;
  // Leaves 8 mm of the roll unprinted, so 58 becomes 50. On the narrowest paper, 40 would leave 32
  // and is raised to 36.
  const printMm = Math.max(36, paperMm - 8);
  return [
    '<!DOCTYPE html>',
    `<html><head><meta charset="utf-8"><title>${title}</title><style>`,
    `@page { size: ${paperMm}mm auto; margin: 0; }`,
    `html, body { width: ${paperMm}mm; margin: 0; padding: 0; background: #fff; }`,
    "body { font-family: 'Courier New', monospace; color: #000; font-weight: 700; }",
    ...rules,
    `@media print { body { width: ${printMm}mm; padding: 2mm 3mm; box-sizing: border-box; } }`,
    '</style></head><body>',
    ...lines,
    '<div style="height: 96px">&nbsp;</div>',
    '</body></html>',
  ].join('\n');
}

/**
 * Uses the mixed-case lines, not the capitals made for printer bytes, and marks each with classes
 * that the style sheet turns into size and colour.
 */
export function formatKitchenTicketHtml(
  order: AdminOrderPayload,
  _storeName: string | null | undefined,
  layout: PartialReceiptLayout | null | undefined,
  colors: KitchenColors,
  options: KitchenPageOptions & KitchenSurroundings,
): string {
  const { paperWidthChars, kitchenTicketFontScale } = mergeReceiptLayoutV1(layout);
  const size = KITCHEN_TYPE_SIZES[kitchenTicketFontScale];
  // The colour goes into the style sheet, so nothing but a colour may pass.
  const wantedRed = trimmedText(colors?.redColor);
  // The pattern covers the whole string, so a colour with anything before or after its six digits
  // falls back to the default red.
  const red = /^#[0-9a-f]{6}$/i.test(wantedRed) ? wantedRed : DEFAULT_KITCHEN_PRINT_COLOR_CONFIG.redColor;

  // The order matters, since these single-class rules weigh the same and the later one wins. The
  // red rule has to follow those that set black, and the modifier size has to follow the general
  // line size.
  const rules = [
    `.line { font-size: ${size.linePx}px; line-height: 1.08; white-space: pre-wrap; overflow-wrap: anywhere; color: #000; }`,
    '.center { text-align: center; }',
    '.right { text-align: right; }',
    '.kind-header, .kind-orderType, .kind-item { font-weight: 700; }',
    '.kind-orderType, .kind-modifier, .kind-note { color: #000; }',
    `.red { color: ${red}; }`,
    `.kind-modifier { font-size: ${size.modifierPx}px; line-height: 1.04; }`,
    `.kind-id { font-size: ${size.idPx}px; margin-top: 6px; }`,
  ];
  // The larger the type, the fewer characters fit: 48 at a multiple of 2 wraps at 24. Blank lines
  // have no kind and so get no kind class.
  const lines = buildCompactKitchenLines(order, enlargedWidth(paperWidthChars, size.multiple), options).map((line) =>
    htmlLine(line.text, [line.kind && `kind-${line.kind}`, printsRed(line, colors) && 'red']),
  );
  // The title, rules and lines are joined into the page as they are, so text must have been
  // escaped before this point.
  return kitchenPage('Kitchen Order', rules, lines, options);
}
