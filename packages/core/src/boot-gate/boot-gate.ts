export type BootGateStep =
  | 'loading'
  | 'ownerSetup'
  | 'onboarding'
  | 'setupWizard'
  | 'policy'
  | 'storeSelection'
  | 'workspaceSetup'
  | 'main';

export interface BootGateStore {
  readonly id?: number | null;
  readonly active?: boolean | null;
}

export interface BootGateInput {
  readonly loading: boolean;
  /** Null when the owner setup status is missing or could not be read. */
  readonly ownerSetupRequired?: boolean | null;
  readonly access: { readonly onboardingComplete?: boolean | null } | null;
  readonly profileOnboardingComplete: boolean;
  readonly setupWizardComplete: boolean;
  readonly policyAccepted: boolean;
  readonly stores: readonly BootGateStore[];
  readonly selectedStoreId: number | null;
  readonly workspaceReady: boolean;
}

/** The first step that a signed-in user has yet to pass before the register opens. */
export function decideBootGate(input: BootGateInput): BootGateStep {
  if (input.loading) return 'loading';
  if (input.ownerSetupRequired !== false) return 'ownerSetup';
  if (input.access?.onboardingComplete === false) {
    if (!input.profileOnboardingComplete) return 'onboarding';
    if (!input.setupWizardComplete) return 'setupWizard';
  }
  if (!input.policyAccepted) return 'policy';
  if (requiresStoreSelection(input.stores, input.selectedStoreId)) return 'storeSelection';
  return input.workspaceReady ? 'main' : 'workspaceSetup';
}

function activeStoreIds(stores: readonly BootGateStore[]): number[] {
  return stores.flatMap(({ id, active }) => (id == null || active === false ? [] : [id]));
}

/** A list without active stores may be a failed read, and takes no store away. */
export function requiresStoreSelection(stores: readonly BootGateStore[], selectedStoreId: number | null): boolean {
  if (selectedStoreId === null) return true;
  const ids = activeStoreIds(stores);
  return ids.length > 0 && !ids.includes(selectedStoreId);
}

export function chooseSingleStoreId(stores: readonly BootGateStore[]): number | null {
  const [only = null, ...others] = activeStoreIds(stores);
  return others.length === 0 ? only : null;
}
