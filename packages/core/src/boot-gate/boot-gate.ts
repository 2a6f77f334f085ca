import { isRecord, statedNumber } from '../values';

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

/**
 * The store list as the service sent it, with each id as the number by which the account, the register and the device's
 * copy know the store. A reply that is no list has none.
 */
export function readStores<Store extends BootGateStore>(
  reply: readonly Store[] | null | undefined,
): (Store & { readonly id: number | null })[] {
  if (!Array.isArray(reply)) return [];
  return reply
    .filter((store: Store): boolean => isRecord(store))
    .map((store: Store) => ({ ...store, id: statedNumber(store.id) }));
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
