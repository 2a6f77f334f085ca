import { clamp } from '@brivel/core/values';
import type { LabelStockProfile, SymbolCorner } from '../label.types';

// Layouts only mark where the state's warning symbol goes. The marker is a ZPL comment; it becomes a bitmap last, when
// the label has been turned and scaled.

export type UniversalSymbolPlacement = LabelStockProfile['universalSymbol'];

export interface UniversalSymbolSlot {
  readonly x: number;
  readonly y: number;
  readonly size: number;
}

export const DEFAULT_UNIVERSAL_SYMBOL_PLACEMENT: UniversalSymbolPlacement = 'bottom-right';

export const SYMBOL_MARKERS = /\^FXUSYMBOL:(\d+),(\d+),(\d+),([01])\^FS/g;

export function universalSymbolMarker(marker: UniversalSymbolSlot & { readonly quarterTurns?: 0 | 1 }): string {
  const { x, y, size, quarterTurns = 0 } = marker;
  return `^FXUSYMBOL:${Math.round(x)},${Math.round(y)},${Math.round(size)},${quarterTurns}^FS`;
}

/** No caller in the app. */
export const hasUniversalSymbolMarker = (zpl: string): boolean => zpl.search(SYMBOL_MARKERS) >= 0;

export const turnUniversalSymbolMarkers = (zpl: string): string =>
  zpl.replace(SYMBOL_MARKERS, '^FXUSYMBOL:$2,$1,$3,1^FS');

export function universalSymbolPlacementForJob(placement: unknown, enabled = true): UniversalSymbolPlacement {
  if (!enabled) return 'off';
  return placement === 'off' || placement === 'bottom-left' ? placement : DEFAULT_UNIVERSAL_SYMBOL_PLACEMENT;
}

export function universalSymbolSize(shortSide: number): number {
  return Number.isFinite(shortSide) ? clamp(Math.round(shortSide * 0.24), 40, 112) : 40;
}

export function uprightUniversalSymbolSlot(label: {
  readonly corner: SymbolCorner;
  readonly width: number;
  readonly length: number;
  readonly size?: number;
  readonly margin?: number;
}): UniversalSymbolSlot {
  const { corner, width, length, size = universalSymbolSize(Math.min(width, length)), margin = 12 } = label;
  return {
    x: corner === 'bottom-left' ? margin : width - size - margin,
    y: corner === 'top-right' ? margin : length - size - margin,
    size,
  };
}
