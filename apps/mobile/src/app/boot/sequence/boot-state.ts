import type { LegalPolicyBundle, OwnerSetupStatus, StoreRecord, TenantAccessStatus } from '@brivel/api';
import { decideBootGate, type BootGateStep } from '@brivel/core';
import type { RldTransitionStatus } from '@brivel/records';
import { shouldShowRldTransitionPrompt } from '@brivel/sale-rules';

export interface OwnerReading {
  /** Null when it could not be read. */
  readonly ownerSetupStatus: OwnerSetupStatus | null;
  /** The sign-in that it was read for. */
  readonly ownerSetupIdentity: string | null;
}

export interface BootFacts extends OwnerReading {
  /** The store that they were read for. */
  readonly storeId: number | null;
  readonly access: TenantAccessStatus | null;
  readonly policyBundle: LegalPolicyBundle | null;
  readonly policyAccepted: boolean;
  readonly profileOnboardingComplete: boolean;
  readonly setupWizardComplete: boolean;
  readonly stores: readonly StoreRecord[];
  /** Null for a business that is no dispensary, or has no store yet. */
  readonly transitionStatus: RldTransitionStatus | null;
}

export interface BootState extends BootFacts {
  readonly loading: boolean;
  /** The store whose regulator prompt was put off. */
  readonly dismissedPromptStoreId: number | null;
}

export const NO_OWNER_READING: OwnerReading = { ownerSetupStatus: null, ownerSetupIdentity: null };

export const NO_BOOT_FACTS: BootFacts = {
  ...NO_OWNER_READING,
  storeId: null,
  access: null,
  policyBundle: null,
  policyAccepted: false,
  profileOnboardingComplete: false,
  setupWizardComplete: false,
  stores: [],
  transitionStatus: null,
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

export interface RegulatorPrompt {
  readonly storeId: number;
  readonly status: RldTransitionStatus;
}

/**
 * The regulator's gate takes the place of the last two steps, never of an earlier one, and doesn't show one store's
 * connection as another's.
 */
export function regulatorPromptFor(
  boot: BootState,
  step: BootGateStep,
  storeId: number | null,
): RegulatorPrompt | null {
  const status = boot.transitionStatus;
  if ((step !== 'workspaceSetup' && step !== 'main') || storeId === null || storeId !== boot.storeId) return null;
  return status && shouldShowRldTransitionPrompt(status, boot.dismissedPromptStoreId === storeId)
    ? { storeId, status }
    : null;
}
