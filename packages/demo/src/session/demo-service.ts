import { DEMO_BUSINESS_NAMES, isCannabisBusinessType, type DemoBusinessType } from '@brivel/core';

/** Relative to the demo service's base address. */
export const DEMO_API_PATHS = {
  startAccess: 'public/demo/access/start',
  verifyAccess: 'public/demo/access/verify',
  verifyLocalAccess: 'public/demo/access/verify-local',
  resendAccess: 'public/demo/access/resend',
  accessStatus: 'public/demo/access/status',
  exchange: 'public/demo/sessions/exchange',
} as const;

/** The demo service wraps its replies as the service does. */
export { unwrapResponse as unwrapDemoApiResponse } from '@brivel/api';

export function normalizeDemoBusinessType(value: unknown): DemoBusinessType {
  return isCannabisBusinessType(value) ? 'cannabis' : 'restaurant';
}

export function demoBusinessDisplayName(businessType: unknown): string {
  return DEMO_BUSINESS_NAMES[normalizeDemoBusinessType(businessType)];
}

/** No caller in the app. */
export function isTerminalDemoProvisioningStatus(status: unknown): boolean {
  return status === 'READY' || status === 'FAILED';
}
