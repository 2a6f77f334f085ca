import { trimmedText } from '@brivel/core/values';
import { device } from '@brivel/device';

/** The calendar date in the store's time zone as "YYYY-MM-DD"; the device's date when the zone is empty or unknown. */
export function tenantDateKey(timeZone: string | null | undefined, date = new Date(device.clock.now())): string {
  const zone = trimmedText(timeZone);
  if (!zone) return localDateKey(date);
  try {
    const parts = new Intl.DateTimeFormat('en-US', {
      timeZone: zone,
      year: 'numeric',
      month: '2-digit',
      day: '2-digit',
    }).formatToParts(date);
    const part = (type: string) => Number(parts.find((candidate) => candidate.type === type)?.value);
    return dateKey(part('year'), part('month'), part('day'));
  } catch {
    // The zone is a store setting and may be mistyped; the device usually stands in the store.
    return localDateKey(date);
  }
}

function localDateKey(date: Date): string {
  return dateKey(date.getFullYear(), date.getMonth() + 1, date.getDate());
}

function dateKey(year: number, month: number, day: number): string {
  const padded = (value: number, digits: number) => String(value).padStart(digits, '0');
  return `${padded(year, 4)}-${padded(month, 2)}-${padded(day, 2)}`;
}
