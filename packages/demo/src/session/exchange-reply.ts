import { isDemoBusinessType } from '@brivel/core';
import { asRecord, isFiniteNumber, withoutAbsent } from '@brivel/core/values';
import { demoBusinessDisplayName, unwrapDemoApiResponse } from './demo-service';
import type { MobileDemoSession } from './mobile-demo-session';

/** The first candidate that is a non-blank text or a number; else the empty text. */
export function firstText(...candidates: unknown[]): string {
  for (const candidate of candidates) {
    if (typeof candidate === 'string' && candidate.trim()) return candidate.trim();
    if (isFiniteNumber(candidate)) return String(candidate);
  }
  return '';
}

/** The first candidate that converts to a finite number. Null does: it reads as 0. */
export function firstNumber(...candidates: unknown[]): number | undefined {
  return candidates.map(Number).find(isFiniteNumber);
}

/** The service gives some times in seconds. */
function readTime(value: unknown): number | undefined {
  const time = firstNumber(value);
  return time !== undefined && time < 10_000_000_000 ? time * 1000 : time;
}

function notReady(): never {
  throw new Error('The demo workspace is not ready. Please request a new demo link.');
}

/** A remote demo from the demo service's reply, whose fields stand at its top or under `auth` and `workspace`. */
export function normalizeMobileDemoExchange(reply: unknown): MobileDemoSession {
  const top = asRecord(unwrapDemoApiResponse(reply));
  const auth = asRecord(top.auth);
  const workspace = asRecord(top.workspace);
  const workspaceId = (name: string) => firstNumber(top[name], workspace[name]);
  const workspaceText = (name: string) => firstText(top[name], workspace[name]);

  const businessType = firstText(top.businessType).toLowerCase();
  if (!isDemoBusinessType(businessType)) notReady();

  const session: MobileDemoSession = {
    sessionId: firstText(top.sessionId) || notReady(),
    businessType,
    businessName: demoBusinessDisplayName(businessType),
    issuedAt: readTime(top.issuedAt) || notReady(),
    expiresAt: readTime(top.expiresAt) || notReady(),
    experienceMode: firstText(top.experienceMode).toLowerCase() === 'guided' ? 'guided' : 'explore',
    auth: withoutAbsent({
      tenantName: firstText(top.tenantName, top.tenant, auth.tenantName, auth.tenant) || notReady(),
      accessToken: firstText(top.accessToken, auth.accessToken) || notReady(),
      refreshToken: firstText(top.refreshToken, auth.refreshToken) || undefined,
      refreshTokenExpiresAt: readTime(top.refreshTokenExpiresAt ?? auth.refreshTokenExpiresAt),
      authSessionId: firstNumber(top.authSessionId, auth.sessionId),
    }),
    workspace: withoutAbsent({
      storeId: workspaceId('storeId') ?? notReady(),
      menuId: workspaceId('menuId'),
      cashierId: workspaceId('cashierId') ?? notReady(),
      cashierRole: workspaceText('cashierRole') || undefined,
      stationId: workspaceId('stationId') ?? notReady(),
      stationType: workspaceText('stationType').toUpperCase() === 'MOBILE' ? 'MOBILE' : 'FIXED',
      drawerId: workspaceId('drawerId') ?? notReady(),
      drawerStatus: workspaceText('drawerStatus') || 'OPEN',
    }),
  };

  if (session.workspace.drawerStatus.toUpperCase() === 'LOCKED') {
    throw new Error('The demo workspace does not have an open cash drawer. Please request a new demo link.');
  }
  return session;
}
