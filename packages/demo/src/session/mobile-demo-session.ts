import type { DemoBusinessType, LocalDemoSession } from '@brivel/core';
import { device } from '@brivel/device';

export interface DemoAuth {
  readonly tenantName: string;
  readonly accessToken: string;
  readonly refreshToken?: string;
  readonly refreshTokenExpiresAt?: number;
  readonly authSessionId?: number;
}

export interface DemoWorkspace {
  readonly storeId: number;
  readonly menuId?: number;
  readonly cashierId: number;
  readonly cashierRole?: string;
  readonly stationId: number;
  readonly stationType: 'MOBILE' | 'FIXED';
  readonly drawerId: number;
  readonly drawerStatus: string;
}

/** The demo that the app runs: on this device (with `runtime` and `localSession`) or on the demo service (without). */
export interface MobileDemoSession {
  readonly runtime?: 'local';
  readonly localSession?: LocalDemoSession;
  readonly sessionId: string;
  readonly businessType: DemoBusinessType;
  readonly businessName: string;
  readonly issuedAt: number;
  readonly expiresAt: number;
  readonly experienceMode: 'guided' | 'explore';
  readonly auth: DemoAuth;
  readonly workspace: DemoWorkspace;
}

export function mobileSessionOf(local: LocalDemoSession): MobileDemoSession {
  return {
    runtime: 'local',
    localSession: local,
    sessionId: local.sessionId,
    businessType: local.businessType,
    businessName: local.businessName,
    issuedAt: local.issuedAt,
    expiresAt: local.expiresAt,
    experienceMode: local.experienceMode,
    auth: { tenantName: local.tenantName, accessToken: local.accessToken },
    workspace: {
      storeId: local.storeId,
      menuId: local.menuId,
      cashierId: Number(local.cashierId),
      cashierRole: local.cashierRole,
      stationId: Number(local.stationId),
      stationType: local.stationType,
      drawerId: Number(local.drawerId),
      drawerStatus: local.drawerStatus,
    },
  };
}

export function isDemoSessionExpired(session: { readonly expiresAt: number }, now = device.clock.now()): boolean {
  return now >= session.expiresAt;
}
