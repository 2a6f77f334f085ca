/*
 * Plays random sequences of sign-ins, choices, expiries and restarts against a scripted service,
 * which notes each request whose tenant or ids don't belong to its token. Every sign-in gets a
 * number that its ids begin with, so an id left over from another one can be told by its leading
 * digits. Steps may overlap, and one storage call may fail on the way. Errors of the steps are
 * swallowed, so the verdict rests on the service's list of faults.
 */
import { brivelApi, cashierApi, sessionRepository } from '@brivel/api';
import { failure, scriptAppService, settle, type SentRequest } from '@brivel/api/testing';
import { authStore, getActiveCashierSession, lockNativeRegister, workspaceStore } from '@brivel/core';
import { resetCoreState } from '@brivel/core/testing';
import { device } from '@brivel/device';
import { testDevice } from '@brivel/device/testing';
import fc from 'fast-check';
import { expect, onTestFinished, test, vi } from 'vitest';
import { changeAccount, openAccount, requestToken } from './app/auth/login/staff-sign-in';
import { loadStoredOwner } from './app/root/stored-owner';
import { clearMobileSession, followExpiry } from './app/session';

// The room of the screens can't be loaded without a DOM.
vi.mock('@brivel/ui', () => ({ showToast: vi.fn() }));

const IDS = ['x-acting-cashier-id', 'x-active-drawer-id', 'x-active-station-id'];

/** Every sign-in has cashiers, drawers and stations of its own: those of the third are 31 to 39. */
function startService() {
  const signIns = new Map<string, { readonly number: number; readonly tenant: string }>();
  const expired = new Set<string>();
  const faults: string[] = [];

  // Returns null to let the route give its usual answer, or a 401 for an expired token. A request
  // with neither token nor ids passes; ids without a known token are a fault.
  function check({ path, headers }: SentRequest): Response | null {
    const token = headers.authorization?.replace('Bearer ', '');
    const named = IDS.map((id) => headers[id]).filter(Boolean);
    const signIn = token && signIns.get(token);
    if (!signIn && (token || named.length > 0)) faults.push(`${path}: ${token} names ${named.join()}`);
    if (!signIn) return null;
    // For sign-in 3, "31" is its own and "21" is not. This is checked before expiry, so a request
    // that gets a 401 is still judged.
    const isOwn = headers['tenant-name'] === signIn.tenant && named.every((id) => id?.startsWith(`${signIn.number}`));
    if (!isOwn) faults.push(`${path}: ${signIn.tenant}'s ${token} names ${headers['tenant-name']} and ${named.join()}`);
    return expired.has(token) ? failure(401) : null;
  }
  // The number defaults to a fresh one, but a renewal passes the old one on. Renewing token-2
  // gives token-3 with number 2, so 21 to 29 stay valid, and the next sign-in gets number 4.
  const signInAs = (tenant: string, number = signIns.size + 1) => {
    const token = `token-${signIns.size + 1}`;
    signIns.set(token, { number, tenant });
    return token;
  };

  scriptAppService({
    'GET user/profile': (request) => check(request) ?? { id: 12, firstName: 'Jo', role: 'OWNER', storeId: 3 },
    'GET store': (request) => check(request) ?? [],
    'POST auth/logout': (request) => check(request) ?? {},
    'POST authenticate': (request) => check(request) ?? { token: signInAs(request.headers['tenant-name'] ?? '') },
  });
  return {
    faults,
    expire: () => expired.add(authStore.getState().token ?? ''),
    renew: () => {
      const { number, tenant } = signIns.get(authStore.getState().token ?? '') ?? { number: 0, tenant: '' };
      return signInAs(tenant, number);
    },
    /** One of the present sign-in's. */
    id: (one: number) => Number(`${signIns.get(authStore.getState().token ?? '')?.number ?? 0}${one}`),
  };
}
type Service = ReturnType<typeof startService>;

const isSignedIn = () => authStore.getState().isAuthenticated;
const isOpen = () => getActiveCashierSession().bearerToken !== null;

async function signInAt(workspace: string): Promise<void> {
  const place = { mode: 'pin', workspace } as const;
  const token = await requestToken({ ...place, identifier: '', secret: '123456' });
  // Asked only once the token has come, so a sign-in that another step finished in the meantime
  // counts.
  await (isSignedIn() ? changeAccount : openAccount)(token, place);
}

const STEPS = {
  signInHere: () => isOpen() || signInAt('acme'),
  signInThere: () => isOpen() || signInAt('globex'),
  lookUp: () => isOpen() || sessionRepository.saveTenantSlug('globex'),
  async choose({ id }) {
    if (!isOpen()) return;
    // All four ids are worked out before the first wait, so they belong to one sign-in even if
    // another step changes it while the writes run.
    await Promise.all([
      sessionRepository.setActingCashier({ id: id(1) }),
      sessionRepository.setSelectedStation({ id: id(2) }),
      sessionRepository.setActiveDrawer({ id: id(3) }),
      workspaceStore.selectStation(id(2)),
    ]);
  },
  async pin({ id }) {
    lockNativeRegister();
    if (!isOpen()) return;
    await sessionRepository.setActingCashier({ id: id(4) });
    // The id is read anew after the wait, so it belongs to whoever is signed in by then.
    await workspaceStore.activateVerifiedCashier(id(4));
  },
  clear: () => isOpen() && sessionRepository.clearSession(),
  signOut: () => isSignedIn() && clearMobileSession(),
  async expire(service) {
    service.expire();
    // Marking the token changes nothing in the app by itself; this request is what meets the 401.
    await cashierApi.users.getProfile();
  },
  renew: ({ renew }) =>
    isSignedIn() && authStore.setAuth(renew(), authStore.getState().tenantSlug ?? '', { preserveLogin: true }),
  async restart() {
    // Work still running has to end first, or it could write into the state of the new start. The
    // device is not reset here, so `loadStoredOwner` finds what earlier steps stored.
    await settle();
    resetCoreState();
    await loadStoredOwner();
  },
  lookAtRegister: () => sessionRepository.hydrateStoredSession(),
} satisfies Record<string, (service: Service) => unknown>;

/** Has one call of the device's storage or secrets fail. */
function failAt(due: number) {
  const { storage, secrets } = device;
  if (!secrets) throw new Error('The test device has no secure store.');
  let calls = 0;
  const inTurn = async <Reply>(work: () => Promise<Reply>) => {
    // One count runs over reads, writes and removals of both places. With 3 the third call fails
    // and the fourth works again; with 0, or more than the calls made, none fails.
    if (++calls === due) throw new Error('Busy.');
    return work();
  };
  const spies = [storage, secrets].flatMap((place) => {
    // Taken before the spies go in, as a mock that looked them up later would call itself.
    const { getItem, setItem, removeItem } = place;
    return [
      vi.spyOn(place, 'getItem').mockImplementation((key) => inTurn(() => getItem(key))),
      vi.spyOn(place, 'setItem').mockImplementation((key, text) => inTurn(() => setItem(key, text))),
      vi.spyOn(place, 'removeItem').mockImplementation((key) => inTurn(() => removeItem(key))),
    ];
  });
  return () => spies.forEach((spy) => spy.mockRestore());
}

test('each request names the business of its sign-in, and cashier, drawer and station of no other', async () => {
  onTestFinished(followExpiry(() => true));
  const step = fc.tuple(fc.constantFrom(...(Object.keys(STEPS) as (keyof typeof STEPS)[])), fc.boolean());
  const property = fc.asyncProperty(
    fc.array(step, { minLength: 4, maxLength: 20 }),
    fc.nat(150),
    async (steps, due) => {
      // Each run starts blank, so a failing sequence can be replayed and shortened without traces
      // of the run before.
      testDevice.reset();
      resetCoreState();
      const service = startService();
      const mend = failAt(due);
      try {
        for (const [name, isAwaited] of steps) {
          const done = Promise.resolve(STEPS[name](service)).catch(() => undefined);
          // A step that is not awaited goes on beneath the next ones, which lets a late write land
          // after a change of account.
          if (isAwaited) await done;
          await brivelApi.workspace.fetchStores({ skipCache: true }).catch(() => undefined);
        }
        await settle();
        // A last restart shows what the steps, and the failed call, left in storage. It comes
        // before `mend`, so the failure may also strike here.
        await STEPS.restart();
        await brivelApi.workspace.fetchStores({ skipCache: true }).catch(() => undefined);
      } finally {
        mend();
      }
      expect(service.faults).toEqual([]);
    },
  );
  await fc.assert(property, { numRuns: 100 });
}, 600_000);
