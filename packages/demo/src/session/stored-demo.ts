import {
  clearLocalDemoSession,
  createWriteChain,
  finishAll,
  installLocalDemoSession,
  LOCAL_DEMO_EXPIRES_AT,
  parseLocalDemoSession,
} from '@brivel/core';
import { asRecord, numberOr, parseJson, textOf, withoutAbsent, type UnknownRecord } from '@brivel/core/values';
import { device } from '@brivel/device';
import { demoBusinessDisplayName, normalizeDemoBusinessType } from './demo-service';
import { firstNumber, firstText } from './exchange-reply';
import { isDemoSessionExpired, mobileSessionOf, type MobileDemoSession } from './mobile-demo-session';

/** Fixed keys without a demo's prefix: at start-up they are what tells which demo runs. */
export const DEMO_MOBILE_STORAGE_KEYS = {
  session: 'brivel_demo_session_v2',
  auth: 'brivel_demo_auth_v2',
  workspace: 'brivel_demo_workspace_v2',
} as const;

/** Credentials never rest in plain storage: without a secure store they stay here and the demo ends with the process. */
let authEntryInMemory: string | null = null;

/** The three entries of one demo are written or removed before those of the next. */
const onWriteChain = createWriteChain();

async function readAuthEntry(): Promise<string | null> {
  return device.secrets ? device.secrets.getItem(DEMO_MOBILE_STORAGE_KEYS.auth) : authEntryInMemory;
}

async function writeAuthEntry(entry: string | null): Promise<void> {
  if (!device.secrets) authEntryInMemory = entry;
  else if (entry === null) await device.secrets.removeItem(DEMO_MOBILE_STORAGE_KEYS.auth);
  else await device.secrets.setItem(DEMO_MOBILE_STORAGE_KEYS.auth, entry);
}

export function storeDemoSession({ auth, workspace, ...session }: MobileDemoSession): Promise<void> {
  return onWriteChain(async () => {
    // The secure store is the likeliest to refuse. Asked first, its refusal leaves the stored demo whole.
    await writeAuthEntry(JSON.stringify(auth));
    await finishAll([
      device.storage.setItem(DEMO_MOBILE_STORAGE_KEYS.session, JSON.stringify(session)),
      device.storage.setItem(DEMO_MOBILE_STORAGE_KEYS.workspace, JSON.stringify(workspace)),
    ]);
  });
}

export async function clearDemoSession(): Promise<void> {
  clearLocalDemoSession();
  await onWriteChain(() =>
    finishAll([
      device.storage.removeItem(DEMO_MOBILE_STORAGE_KEYS.session),
      writeAuthEntry(null),
      device.storage.removeItem(DEMO_MOBILE_STORAGE_KEYS.workspace),
    ]),
  );
}

function joinEntries(session: UnknownRecord, auth: UnknownRecord, workspace: UnknownRecord): MobileDemoSession | null {
  if (!session.sessionId || !auth.accessToken || !workspace.storeId) return null;
  if (session.runtime === 'local') {
    // From this one entry: after a write that failed half-way, the other two may be another demo's.
    const localSession = parseLocalDemoSession(session.localSession);
    return localSession && mobileSessionOf(localSession);
  }

  return {
    sessionId: textOf(session.sessionId),
    businessType: normalizeDemoBusinessType(session.businessType),
    businessName: demoBusinessDisplayName(session.businessType),
    issuedAt: numberOr(session.issuedAt, 0),
    // A demo stored without an end doesn't expire, like a local one.
    expiresAt: numberOr(session.expiresAt ?? LOCAL_DEMO_EXPIRES_AT, LOCAL_DEMO_EXPIRES_AT),
    experienceMode: session.experienceMode === 'guided' ? 'guided' : 'explore',
    auth: withoutAbsent({
      tenantName: textOf(auth.tenantName),
      accessToken: textOf(auth.accessToken),
      refreshToken: firstText(auth.refreshToken) || undefined,
      refreshTokenExpiresAt: firstNumber(auth.refreshTokenExpiresAt),
      authSessionId: firstNumber(auth.authSessionId),
    }),
    workspace: withoutAbsent({
      storeId: numberOr(workspace.storeId, 0),
      menuId: firstNumber(workspace.menuId),
      cashierId: numberOr(workspace.cashierId, 0),
      cashierRole: firstText(workspace.cashierRole) || undefined,
      stationId: numberOr(workspace.stationId, 0),
      stationType: workspace.stationType === 'MOBILE' ? 'MOBILE' : 'FIXED',
      drawerId: numberOr(workspace.drawerId, 0),
      drawerStatus: firstText(workspace.drawerStatus) || 'OPEN',
    }),
  };
}

/** An entry that can't be read means no demo: it must not keep the real register from starting. */
async function parseEntry(read: Promise<string | null>): Promise<UnknownRecord> {
  return asRecord(parseJson(await read.catch(() => null)));
}

/** The demo to go on with at start-up. A local one is installed at once; only an expired one is deleted. */
export async function readDemoSession(): Promise<MobileDemoSession | null> {
  const entries = await Promise.all([
    parseEntry(device.storage.getItem(DEMO_MOBILE_STORAGE_KEYS.session)),
    parseEntry(readAuthEntry()),
    parseEntry(device.storage.getItem(DEMO_MOBILE_STORAGE_KEYS.workspace)),
  ]);
  const session = joinEntries(...entries);
  if (session && isDemoSessionExpired(session)) {
    await clearDemoSession();
    return null;
  }
  if (session?.localSession) installLocalDemoSession(session.localSession);
  return session;
}
