import { device } from '@brivel/device';
import { createChangeSignal } from '../change-signal';
import { isPositiveId, trimmedText, withoutAbsent } from '../values';

/** Raised by a PIN sign-in, so that the workday gate offers to clock that employee in. */
export interface PinClockInEvent {
  readonly tenant: string;
  readonly userId: number;
  readonly employeeName?: string;
  readonly eventId: number;
  readonly signedInAt: number;
}

let pending: PinClockInEvent | null = null;
let lastEventId = 0;
const changes = createChangeSignal();

export const getPinClockInEvent = (): PinClockInEvent | null => pending;
export const subscribePinClockInEvents = changes.subscribe;

/** Replaces any earlier prompt. Ignored without a tenant and an employee's id. */
export function requestPinClockInPrompt(request: {
  readonly tenant: string | null | undefined;
  readonly userId: number | null | undefined;
  readonly employeeName?: string;
}): void {
  const { userId, employeeName } = request;
  const tenant = trimmedText(request.tenant).toLowerCase();
  if (!tenant || !isPositiveId(userId)) return;
  pending = withoutAbsent({ tenant, userId, employeeName, eventId: ++lastEventId, signedInAt: device.clock.now() });
  changes.notify();
}

/** Clears that very prompt only, so one raised meanwhile survives. */
export function clearPinClockInEvent(eventId: number): void {
  if (pending?.eventId !== eventId) return;
  pending = null;
  changes.notify();
}
