import { createChangeSignal } from '../change-signal';
import { withoutAbsent } from '../values';
import { clearPinClockInEvent, getPinClockInEvent } from './clock-in-prompt';

/** Who is working at this register. Held in memory and replaced whole on every change. */
export interface ActiveCashierSession {
  readonly tenantName: string | null;
  readonly bearerToken: string | null;
  readonly cashierId: number | null;
  readonly cashierName: string | null;
  readonly cashierRole: string | null;
  readonly drawerId: number | null;
  readonly drawerName: string | null;
  readonly stationId: number | null;
  readonly stationName: string | null;
  readonly profileId: number | null;
  readonly profileName: string | null;
  readonly profileRole: string | null;
  readonly deviceId: string | null;
  /** This phone is registered as its user's own handheld. */
  readonly personalDevice: boolean;
}

const EMPTY_SESSION: ActiveCashierSession = {
  tenantName: null,
  bearerToken: null,
  cashierId: null,
  cashierName: null,
  cashierRole: null,
  drawerId: null,
  drawerName: null,
  stationId: null,
  stationName: null,
  profileId: null,
  profileName: null,
  profileRole: null,
  deviceId: null,
  personalDevice: false,
};

let session = EMPTY_SESSION;
const changes = createChangeSignal();

export const getActiveCashierSession = (): ActiveCashierSession => session;
export const subscribeActiveCashierSession = changes.subscribe;

/** Null clears a field, undefined leaves it. Listeners are called even when nothing changed. */
export function setActiveCashierSession(change: Partial<ActiveCashierSession>): ActiveCashierSession {
  session = { ...session, ...withoutAbsent(change) };
  changes.notify();
  return session;
}

export function resetActiveCashierSession(): ActiveCashierSession {
  const prompt = getPinClockInEvent();
  if (prompt) clearPinClockInEvent(prompt.eventId);
  return setActiveCashierSession(EMPTY_SESSION);
}
