import type { DemoBusinessType } from '@brivel/core';

export const DEMO_ADDRESS = '100 Demo Avenue, Las Cruces, NM 88001';

export const demoTenantName = (businessType: DemoBusinessType): string => `local_demo_${businessType}`;

/** The name on the menu and on orders. */
export function demoStoreName(businessType: DemoBusinessType): string {
  return businessType === 'cannabis' ? 'Brivel Cannabis Demo' : 'Brivel Restaurant Demo';
}
