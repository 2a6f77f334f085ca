import { device } from '@brivel/device';
import { wallClock } from '@brivel/sale-rules/time';

/** The calendar date in the store's time zone as "YYYY-MM-DD"; the device's date when the zone is empty or unknown. */
export function tenantDateKey(timeZone: string | null | undefined, date = new Date(device.clock.now())): string {
  return wallClock(date, timeZone).date;
}
