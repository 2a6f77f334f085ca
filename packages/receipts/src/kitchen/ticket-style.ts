/*
 * Decides which lines of a kitchen ticket print in red and how large their type is. The color
 * settings are asked through printsRed, one line at a time. The sizes stand in a table keyed by
 * font scale, from which kitchenTypeMultiple takes the multiple unless the protocol has a fixed
 * one.
 */
import type { KitchenPrintColorConfig } from '@brivel/records';
import type { ReceiptFontScale } from '../layout/receipt-layout';
import type { KitchenTicketLine } from './ticket-lines';

export type KitchenColors = Partial<KitchenPrintColorConfig> | null | undefined;

export const DEFAULT_KITCHEN_PRINT_COLOR_CONFIG: Readonly<KitchenPrintColorConfig> = Object.freeze({
  version: 1,
  enabled: false,
  redOrderType: true,
  redModifiers: true,
  redColor: '#b91c1c',
});

export function printsRed({ kind }: KitchenTicketLine, colors: KitchenColors): boolean {
  // Red needs an exact true here, while the two flags below are on unless they are false. So {
  // enabled: true } alone reddens order type and modifiers, and a missing config prints all in
  // black.
  if (colors?.enabled !== true) return false;
  return (
    (kind === 'orderType' && colors.redOrderType !== false) || (kind === 'modifier' && colors.redModifiers !== false)
  );
}

interface KitchenTypeSize {
  /** How many times as wide and high as the printer's ordinary type. */
  readonly multiple: number;
  readonly linePx: number;
  readonly modifierPx: number;
  readonly idPx: number;
}

/**
 * One object serves the three top scales, so a change here changes all of them.
 */
const LARGEST: KitchenTypeSize = { multiple: 5, linePx: 264, modifierPx: 396, idPx: 198 };

export const KITCHEN_TYPE_SIZES: Readonly<Record<ReceiptFontScale, KitchenTypeSize>> = {
  small: { multiple: 1, linePx: 75, modifierPx: 112, idPx: 56 },
  normal: { multiple: 2, linePx: 132, modifierPx: 199, idPx: 99 },
  large: { multiple: 3, linePx: 173, modifierPx: 259, idPx: 130 },
  xlarge: { multiple: 4, linePx: 216, modifierPx: 324, idPx: 162 },
  xxlarge: LARGEST,
  xxxlarge: LARGEST,
  jumbo: LARGEST,
};

/** How many times as wide as the printer's ordinary type. Star Line always prints at double size. */
export function kitchenTypeMultiple(protocol: string | undefined, fontScale: ReceiptFontScale): number {
  return protocol === 'starline' ? 2 : KITCHEN_TYPE_SIZES[fontScale].multiple;
}
