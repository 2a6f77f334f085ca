import type { LegalPolicyBundle, OwnerSetupStatus, StoreRecord, TenantAccessStatus } from '@brivel/api';
import { decideBootGate, type BootGateStep } from '@brivel/core';

export interface OwnerReading {
  /** Null when it could not be read. */
  readonly ownerSetupStatus: OwnerSetupStatus | null;
  /** The sign-in that it was read for. */
  readonly ownerSetupIdentity: string | null;
}

export interface BootState extends OwnerReading {
  readonly loading: boolean;
  readonly access: TenantAccessStatus | null;
  readonly policyBundle: LegalPolicyBundle | null;
  readonly policyAccepted: boolean;
  readonly profileOnboardingComplete: boolean;
  readonly setupWizardComplete: boolean;
  readonly stores: readonly StoreRecord[];
}

export const NO_OWNER_READING: OwnerReading = { ownerSetupStatus: null, ownerSetupIdentity: null };

export const NO_BOOT_FACTS: Omit<BootState, 'loading'> = {
  ...NO_OWNER_READING,
  access: null,
  policyBundle: null,
  policyAccepted: false,
  profileOnboardingComplete: false,
  setupWizardComplete: false,
  stores: [],
};

export interface BootContext {
  readonly signIn: string;
  readonly storeId: number | null;
  readonly isWorkspaceReady: boolean;
}

/** What was read for one sign-in says nothing about the next. */
export function ownerStatusFor(boot: BootState, signIn: string): OwnerSetupStatus | null {
  return boot.ownerSetupIdentity === signIn ? boot.ownerSetupStatus : null;
}

export function bootStep(boot: BootState, { signIn, storeId, isWorkspaceReady }: BootContext): BootGateStep {
  return decideBootGate({
    ...boot,
    ownerSetupRequired: ownerStatusFor(boot, signIn)?.required ?? null,
    selectedStoreId: storeId,
    workspaceReady: isWorkspaceReady,
  });
}
