import { abortError } from './cancellation';
import type { ApiPlatformAdapter, ApiSession, HeaderRecord } from './client.types';

/** Who a call was made for, taken when it starts. */
export interface Caller {
  readonly baseUrl: string;
  readonly session: ApiSession | null | undefined;
  readonly owner: string;
}

const SESSION_CHANGED = 'The signed-in session changed.';

function signInOf(baseUrl: string, session: ApiSession | null | undefined): string[] {
  return [baseUrl, session?.tenantName ?? '', session?.loginIdentity || session?.bearerToken || ''];
}

/** Equal only for the same service, tenant, sign-in, cashier, drawer and station. */
function sessionOwner(baseUrl: string, session: ApiSession | null | undefined): string {
  return JSON.stringify([
    ...signInOf(baseUrl, session),
    session?.cashierId ?? null,
    session?.drawerId ?? null,
    session?.stationId ?? null,
  ]);
}

export function currentCaller(adapter: ApiPlatformAdapter): Caller {
  const baseUrl = adapter.getBaseUrl();
  const session = adapter.getSession();
  return { baseUrl, session, owner: sessionOwner(baseUrl, session) };
}

/** Whatever was asked for one person must never reach, or be sent again for, the next. */
export function assertSameOwner(adapter: ApiPlatformAdapter, caller: Caller): void {
  if (currentCaller(adapter).owner !== caller.owner) throw abortError(SESSION_CHANGED);
}

/** The check that it gives throws once service, tenant or sign-in is another. Cashier, drawer and station may change. */
export function guardSignIn(adapter: ApiPlatformAdapter): () => void {
  const current = () => JSON.stringify(signInOf(adapter.getBaseUrl(), adapter.getSession()));
  const atStart = current();
  return () => {
    if (current() !== atStart) throw abortError(SESSION_CHANGED);
  };
}

export function isSessionChangedError(error: unknown): boolean {
  return error instanceof Error && error.name === 'AbortError' && error.message === SESSION_CHANGED;
}

export function cachePartition({ owner, session }: Caller, extraHeaders: HeaderRecord = {}): string {
  return JSON.stringify([owner, session?.tenantName ?? '', extraHeaders]);
}
