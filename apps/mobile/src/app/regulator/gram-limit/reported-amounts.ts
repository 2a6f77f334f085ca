export const NOT_REPORTED = 'Not reported';

export function amountText(value: number | null | undefined, unit: string): string {
  if (value == null) return NOT_REPORTED;
  return `${(Math.round(value * 10_000) / 10_000).toLocaleString()} ${unit.trim() || 'unit'}`;
}

export function gramsText(value: number | null | undefined): string {
  return amountText(value, 'g');
}

/** As the regulator states it, unrounded, so that it can be found in the regulator's own record. */
export function potencyText(value: number | null, unit: string): string {
  return value === null ? NOT_REPORTED : `${value} ${unit}`;
}
