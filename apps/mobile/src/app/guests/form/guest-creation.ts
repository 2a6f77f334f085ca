import { ApiHttpError, cashierApi, isDuplicateRequestInProgress } from '@brivel/api';
import { asRecord, isPositiveId, positiveIdOf } from '@brivel/core/values';
import { device } from '@brivel/device';
import type { GuestCrmPayload } from '@brivel/guests';

const BAD_GATEWAY = 502;

/** The service itself said no. A gateway's error tells nothing of what happened behind it. */
const isRefusal = (error: unknown): boolean =>
  error instanceof ApiHttpError && error.status < BAD_GATEWAY && !isDuplicateRequestInProgress(error);

/** A create whose reply was lost may have succeeded. Sent again under its own key, it can't make a second guest. */
export function createGuestCreation() {
  let inDoubt: { readonly sent: string; readonly key: string } | null = null;

  /** Answers the guest's id; null when the service names none. */
  return async (payload: GuestCrmPayload): Promise<number | null> => {
    const sent = JSON.stringify(payload);
    if (inDoubt?.sent !== sent) inDoubt = { sent, key: device.randomUUID() };
    try {
      const reply: unknown = await cashierApi.guestCrud.create(payload, inDoubt.key);
      inDoubt = null;
      return isPositiveId(reply) ? reply : positiveIdOf(asRecord(reply).id);
    } catch (error) {
      if (isRefusal(error)) inDoubt = null;
      throw error;
    }
  };
}
