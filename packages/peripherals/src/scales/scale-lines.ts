import { weightTierGramsPerUnit } from '@brivel/sale-rules';

export const OHAUS_SCOUT_CAPACITY_GRAMS = 1500;
export const AND_FX_1200IN_CAPACITY_GRAMS = 1220;

export interface ScaleWeight {
  /** Negative after a tare, once the container is lifted. */
  readonly grams: number;
  /** As the line spelled it: "g", "kg", "oz" or "lb", in any case. */
  readonly unit: string;
  readonly stable: boolean;
  readonly raw: string;
  /** In the line's own unit. */
  readonly sourceValue: number;
}

export type ScaleFailureCode = 'EMPTY' | 'INVALID_COMMAND' | 'OVERLOAD' | 'INVALID_WEIGHT';

export type ScaleParseResult =
  | { readonly ok: true; readonly weight: ScaleWeight }
  | { readonly ok: false; readonly code: ScaleFailureCode; readonly raw: string };

const OVERLOAD_WORD = /^(?:ol|over|overload|underload|ul)\b/i;
/**
 * Some scales set the sign apart, as in "-     5.00  g". Never the end of a longer number: a scale set to a decimal comma
 * would sell the cents of "12,34 g" as 34 g.
 */
const WEIGHT = /(?<!\d[.,]?[+-]?)([+-]?)\s*(\d+(?:\.\d*)?|\.\d+)\s*(kg|g|oz|lb)\b/i;

const withoutLineEnd = (line: string) => line.replace(/[\r\n]+$/, '');
const failed = (code: ScaleFailureCode, raw: string): ScaleParseResult => ({ ok: false, code, raw });

function weightIn(text: string, raw: string, stable: boolean, capacityGrams: number): ScaleParseResult {
  const [, sign = '', number = '', unit] = WEIGHT.exec(text) ?? [];
  const sourceValue = Number(sign + number);
  if (!unit || !Number.isFinite(sourceValue)) return failed('INVALID_WEIGHT', raw);
  const grams = sourceValue * (unit.toLowerCase() === 'kg' ? 1000 : weightTierGramsPerUnit(unit));
  if (Math.abs(grams) > capacityGrams) return failed('OVERLOAD', raw);
  return { ok: true, weight: { grams, unit, stable, raw, sourceValue } };
}

/** "  12.34 g ?" is 12.34 g, not yet stable. */
export function parseOhausScoutLine(line: string): ScaleParseResult {
  const raw = withoutLineEnd(line);
  const text = raw.trim();
  if (!text) return failed('EMPTY', raw);
  if (/^ES\b/i.test(text)) return failed('INVALID_COMMAND', raw);
  if (OVERLOAD_WORD.test(text)) return failed('OVERLOAD', raw);
  return weightIn(text.replace(/[[\]]/g, ''), raw, !text.includes('?'), OHAUS_SCOUT_CAPACITY_GRAMS);
}

/** "ST,+00012.34  g" is a stable 12.34 g. The header "US" marks an unstable weight, and "OL" an overload. */
export function parseAndFxLine(line: string): ScaleParseResult {
  const raw = withoutLineEnd(line);
  const text = raw.trim();
  if (!text) return failed('EMPTY', raw);
  if (/^E[CS],?E\d/i.test(text)) return failed('INVALID_COMMAND', raw);
  const header = text.slice(0, 2).toUpperCase();
  if (header === 'OL' || OVERLOAD_WORD.test(text)) return failed('OVERLOAD', raw);
  return weightIn(text, raw, header !== 'US', AND_FX_1200IN_CAPACITY_GRAMS);
}
