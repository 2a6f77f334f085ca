/*
 * Turns JSON text or a record into a complete stock profile in which the listed choices are
 * matched exactly. A corner or clearance that is not listed gets the default, while orientation,
 * branding and dpi are left out, since they have no default.
 */
import { parseJson, withoutAbsent, asRecord } from '@brivel/core/values';
import { DEFAULT_UNIVERSAL_SYMBOL_PLACEMENT, universalSymbolPlacementForJob } from '../cannabis/universal-symbol';
import type { LabelStockProfile } from '../label.types';

export const LABEL_STOCK_PROFILE_PARAMETER = 'labelStockProfile';

/**
 * Tenant rules hand out this one object itself, so a change to it would reach every holder.
 */
export const DEFAULT_LABEL_STOCK_PROFILE: Readonly<LabelStockProfile> = Object.freeze({
  enabled: false,
  corner: 'top-right',
  clearanceInches: 1,
  universalSymbol: DEFAULT_UNIVERSAL_SYMBOL_PLACEMENT,
});

/**
 * Compares without conversion, so '300' does not match 300 and gives undefined.
 */
const oneOf = <const Choice>(value: unknown, choices: readonly Choice[]) => choices.find((choice) => choice === value);

/** From JSON text or a record. The result is stored as JSON, so the order of its fields counts. */
export function parseLabelStockProfile(value: unknown): LabelStockProfile {
  const given = asRecord(typeof value === 'string' ? parseJson(value) : value);
  const defaults = DEFAULT_LABEL_STOCK_PROFILE;
  return withoutAbsent({
    orientation: oneOf(given.orientation, ['portrait', 'landscape']),
    enabled: given.enabled === true,
    corner: oneOf(given.corner, ['top-left', 'top-right', 'bottom-left', 'bottom-right']) ?? defaults.corner,
    clearanceInches: oneOf(given.clearanceInches, [0.5, 0.75, 1, 1.25]) ?? defaults.clearanceInches,
    branding: oneOf(given.branding, ['corbelle-elm-cove', 'elk-tarn']),
    universalSymbol: universalSymbolPlacementForJob(given.universalSymbol),
    printerDpi: oneOf(given.printerDpi, [203, 300]),
  });
}
