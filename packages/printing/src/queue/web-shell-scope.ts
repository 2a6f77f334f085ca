import { createChangeSignal } from '@brivel/core';
import { isPositiveId } from '@brivel/core/values';
import type { PrintQueueOwner } from './queue.types';

/** What the hosted page reports. An id that it leaves out carries over from its last report of the same sign-in. */
export interface WebShellPrintSessionInput {
  readonly tenantSlug?: string | null;
  readonly token?: string | null;
  readonly loginIdentity?: string | null;
  readonly selectedStoreId?: number | null;
  readonly stationId?: number | null;
  readonly profileId?: number | null;
  readonly actingCashierId?: number | null;
}

/** Lends the hosted page's sign-in to the print queue while its screen is in front. */
export interface WebShellPrintQueueScope {
  setActive(active: boolean): void;
  updateSession(input: WebShellPrintSessionInput): void;
  clearSession(): void;
  dispose(): void;
}

export interface ActiveWebShellScope {
  readonly identity: string;
  readonly owner: PrintQueueOwner | null;
}

interface WebShellSession {
  readonly authenticated: boolean;
  readonly loginIdentity: string | null;
  readonly owner: PrintQueueOwner;
}

/** A side that doesn't know its profile yet contradicts nobody. */
export const profilesAgree = (one: number | null, other: number | null): boolean =>
  one === null || other === null || one === other;

const idOrNull = (value: unknown) => (isPositiveId(value) ? value : null);

function nextSession(previous: WebShellSession | null, input: WebShellPrintSessionInput): WebShellSession {
  const tenantSlug = input.tenantSlug?.trim() ?? '';
  const isSameSignIn =
    previous?.owner.tenantSlug === tenantSlug &&
    profilesAgree(previous.owner.profileId, idOrNull(input.profileId)) &&
    (!input.loginIdentity || input.loginIdentity === previous.loginIdentity);
  const carried = isSameSignIn ? previous : null;
  const idOf = (given: unknown, earlier: number | null | undefined) => idOrNull(given === undefined ? earlier : given);
  return {
    authenticated: Boolean(tenantSlug && input.token?.trim()),
    loginIdentity: input.loginIdentity || (carried?.loginIdentity ?? null),
    owner: {
      tenantSlug,
      storeId: idOf(input.selectedStoreId, carried?.owner.storeId),
      stationId: idOf(input.stationId, carried?.owner.stationId),
      profileId: idOf(input.profileId, carried?.owner.profileId),
      cashierId: idOf(input.actingCashierId, carried?.owner.cashierId),
    },
  };
}

export function createWebShellScopes() {
  const changes = createChangeSignal();
  let created = 0;
  let active: { readonly number: number; session: WebShellSession | null } | null = null;

  function create(): WebShellPrintQueueScope {
    const scope: NonNullable<typeof active> = { number: ++created, session: null };
    let disposed = false;

    function setActive(wanted: boolean): void {
      if (disposed || wanted === (active === scope)) return;
      active = wanted ? scope : null;
      changes.notify();
    }

    function setSession(session: WebShellSession | null): void {
      if (disposed) return;
      scope.session = session;
      if (active === scope) changes.notify();
    }

    return {
      setActive,
      updateSession: (input) => setSession(nextSession(scope.session, input)),
      clearSession: () => setSession(null),
      dispose() {
        setActive(false);
        setSession(null);
        disposed = true;
      },
    };
  }

  function getActive(): ActiveWebShellScope | null {
    if (!active) return null;
    const { number, session } = active;
    return {
      identity: JSON.stringify(['web', number, session?.loginIdentity ?? null]),
      owner: session?.authenticated ? session.owner : null,
    };
  }

  return { create, getActive, subscribe: changes.subscribe };
}

export type WebShellScopes = ReturnType<typeof createWebShellScopes>;

export const webShellScopes = createWebShellScopes();
export const createWebShellPrintQueueScope = webShellScopes.create;
export const getWebShellPrintQueueScope = webShellScopes.getActive;
export const subscribeWebShellPrintQueueScope = webShellScopes.subscribe;
