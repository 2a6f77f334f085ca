import { device } from '@brivel/device';

/** The service's time, for what it dates: this device's own clock may be set wrong. */
export function createServiceClock() {
  let aheadMs = 0;
  return {
    now: (): number => device.clock.now() + aheadMs,

    /** Only of an answer to a write: a read's may be an old one that the platform has kept. */
    hear({ headers }: Response, sentAt: number): void {
      // In whole seconds, and written at some time between the send and now.
      const answeredAt = Date.parse(headers.get('Date') ?? '');
      const least = answeredAt - device.clock.now();
      const most = answeredAt + 999 - sentAt;
      // The greater: what runs out by this clock may do so a little early, but never late. That is `most`, unless the
      // device's own clock was set back since the send.
      if (!(aheadMs >= least && aheadMs <= most)) aheadMs = Math.max(least, most) || 0;
    },
  };
}

export const serviceClock = createServiceClock();
