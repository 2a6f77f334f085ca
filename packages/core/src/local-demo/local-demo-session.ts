import { device } from '@brivel/device';
import { buildSettings } from '../build-settings';
import { createChangeSignal } from '../change-signal';
import { asRecord, numberOr, textOf } from '../values';
import { createLocalDemoToken, LOCAL_TOKEN_SUFFIX } from './local-demo-token';

export type DemoBusinessType = 'restaurant' | 'cannabis';

/** A demo business that runs on this device, with no service behind it. */
export interface LocalDemoSession {
  readonly runtime: 'local';
  readonly sessionId: string;
  readonly businessType: DemoBusinessType;
  readonly businessName: string;
  readonly tenantName: string;
  readonly accessToken: string;
  readonly issuedAt: number;
  readonly expiresAt: number;
  readonly generation: number;
  readonly storeId: number;
  readonly menuId: number;
  readonly cashierId: string;
  readonly cashierRole: string;
  readonly stationId: string;
  readonly stationType: 'FIXED';
  readonly drawerId: string;
  readonly drawerStatus: 'OPEN';
  readonly experienceMode: 'explore';
}

/** The first moment of the year 2100. */
export const LOCAL_DEMO_EXPIRES_AT = 4_102_444_800_000;

export const DEMO_BUSINESS_NAMES: Readonly<Record<DemoBusinessType, string>> = {
  restaurant: 'Brivel Restaurant',
  cannabis: 'Brivel Cannabis',
};

export function isDemoBusinessType(value: unknown): value is DemoBusinessType {
  return value === 'restaurant' || value === 'cannabis';
}

let installed: LocalDemoSession | null = null;
const changes = createChangeSignal();

function buildSession(businessType: DemoBusinessType, issuedAt: number, generation: number): LocalDemoSession {
  const tenantName = `local_demo_${businessType}`;
  const email = businessType === 'cannabis' ? buildSettings.LOCAL_CANNABIS_DEMO_EMAIL : buildSettings.LOCAL_DEMO_EMAIL;
  const expiresAt = LOCAL_DEMO_EXPIRES_AT;
  return {
    runtime: 'local',
    sessionId: `local-demo-${businessType}-${issuedAt}-${generation}`,
    businessType,
    businessName: DEMO_BUSINESS_NAMES[businessType],
    tenantName,
    accessToken: createLocalDemoToken({ email, tenantName, businessType, issuedAt, expiresAt }),
    issuedAt,
    expiresAt,
    generation,
    storeId: 1,
    menuId: 1,
    cashierId: '1',
    cashierRole: 'OWNER',
    stationId: '1',
    stationType: 'FIXED',
    drawerId: '1',
    drawerStatus: 'OPEN',
    experienceMode: 'explore',
  };
}

/** Builds a session without installing it. */
export function createLocalDemoSession(businessType: string): LocalDemoSession {
  if (!isDemoBusinessType(businessType)) throw new Error('Choose a supported demo business.');
  return buildSession(businessType, device.clock.now(), (installed?.generation ?? 0) + 1);
}

/** A session from its stored form, or null when that is not a local demo's. */
export function parseLocalDemoSession(value: unknown): LocalDemoSession | null {
  const stored = asRecord(value);
  if (stored.runtime !== 'local' || !isDemoBusinessType(stored.businessType)) return null;
  const session = buildSession(stored.businessType, numberOr(stored.issuedAt, 0), numberOr(stored.generation, 1));
  const sessionId = textOf(stored.sessionId);
  const accessToken = textOf(stored.accessToken);
  if (!sessionId || stored.tenantName !== session.tenantName || !accessToken.endsWith(LOCAL_TOKEN_SUFFIX)) return null;
  return { ...session, sessionId, accessToken };
}

export const getLocalDemoSession = (): LocalDemoSession | null => installed;
export const isLocalDemoActive = (): boolean => installed !== null;
export const subscribeLocalDemoSession = changes.subscribe;

export function installLocalDemoSession(session: LocalDemoSession): void {
  installed = session;
  changes.notify();
}

export function clearLocalDemoSession(): void {
  installed = null;
  changes.notify();
}

export function startLocalDemoSession(businessType: string): LocalDemoSession {
  const session = createLocalDemoSession(businessType);
  installLocalDemoSession(session);
  return session;
}

export function resetLocalDemoSession(): LocalDemoSession | null {
  return installed && startLocalDemoSession(installed.businessType);
}

/** Gives each local demo its own stored entries, so that it neither reads nor overwrites those of the real business. */
export function localDemoStorageKey(key: string): string {
  return installed ? `brivel_local_demo:${installed.sessionId}:${key}` : key;
}
