import { authStore } from '../account/auth-store';
import { signInKey } from '../account/sign-in-key';
import { createChangeSignal } from '../change-signal';
import { createLatest } from '../sequencing';
import { withoutAbsent } from '../values';
import { clearPinClockInEvent, getPinClockInEvent } from './clock-in-prompt';

/** Who is working at this register, and for which sign-in. Held in memory and replaced whole on every change. */
export interface ActiveCashierSession {
  /** The account's. Until somebody signs in at the register, the one that was looked up for them. */
  readonly tenantName: string | null;
  /** The account's. Null until somebody signs in at the register. */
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
const sessions = createLatest();

export const getActiveCashierSession = (): ActiveCashierSession => session;
export const subscribeActiveCashierSession = changes.subscribe;

/** Take it before a wait: it fails once the register is another sign-in's, or nobody's. */
export const holdCashierSession = sessions.hold;

function replaceSession(next: ActiveCashierSession): ActiveCashierSession {
  session = next;
  changes.notify();
  return session;
}

function beginSession(credentials: Partial<ActiveCashierSession>): ActiveCashierSession {
  sessions.cancel();
  const prompt = getPinClockInEvent();
  if (prompt) clearPinClockInEvent(prompt.eventId);
  return replaceSession({ ...EMPTY_SESSION, ...credentials });
}

/**
 * Null clears a field, undefined leaves it. Listeners are called even when nothing changed. Tenant and token stay: they
 * are the account's.
 */
export function setActiveCashierSession(
  change: Partial<Omit<ActiveCashierSession, 'tenantName' | 'bearerToken'>>,
): ActiveCashierSession {
  const { tenantName, bearerToken } = session;
  return replaceSession({ ...session, ...withoutAbsent(change), tenantName, bearerToken });
}

/** For a sign-in at this register. Whoever is signed in there already keeps theirs. */
export function setLookedUpTenant(tenantName: string | null): void {
  if (!session.bearerToken) replaceSession({ ...session, tenantName });
}

/** Nobody sells here until the next sign-in, though the account may go on. */
export const resetActiveCashierSession = (): ActiveCashierSession => beginSession({});

/** The register is the account's, and nobody stands at it yet. */
export function openCashierSession(): ActiveCashierSession {
  const { tenantSlug: tenantName, token: bearerToken } = authStore.getState();
  return beginSession({ tenantName, bearerToken, deviceId: session.deviceId });
}

// At once, and before anyone else hears of it: no request may name one sign-in's cashier under another's token.
authStore.subscribe((account, previous) => {
  if (signInKey(account) !== signInKey(previous)) openCashierSession();
  else if (session.bearerToken && account.token !== previous.token)
    replaceSession({ ...session, bearerToken: account.token });
});
