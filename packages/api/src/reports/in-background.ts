import { device } from '@brivel/device';

/** Whoever reports a failure is dealing with one already; trouble with the report itself only goes to the log. */
export function reportInBackground(delivery: Promise<unknown>): void {
  delivery.catch((error: unknown) => device.log.warn('The report queue could not be updated.', error));
}
