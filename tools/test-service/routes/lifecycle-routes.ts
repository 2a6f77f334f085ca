import { trimmedText } from '@brivel/core/values';
import { route } from '@brivel/demo';
import type { StaffRoute } from '../demo-bridge';

/** The app's launches and heartbeats. Nothing reads them back, so the log of requests is their only record. */
export const lifecycleRoutes: readonly StaffRoute[] = [
  route('POST', 'client-lifecycle', ({ body }) => {
    if (![body.deviceId, body.eventId, body.eventKind].every(trimmedText)) {
      throw new Error('An event needs a device, an id and a kind.');
    }
    return null;
  }),
];
