import { brivelApi } from '@brivel/api';
import { authStore, createLatest, createStore, getActiveCashierSession } from '@brivel/core';
import { isExistingPriceChange, managerPriceApprovalRequired } from '@brivel/sale-rules';
import type { Amount } from '../price-label';

/** Only the service checks them, with the update that they travel with. */
export interface PriceApproval {
  readonly managerId: number;
  readonly managerPin: string;
}

/** Undefined: none is needed, go on. Null: it was not given, stop without a word. Else send it along. */
export type ApprovalOutcome = PriceApproval | null | undefined;

export type RequestApproval = (previousPrice: Amount, nextPrice: Amount) => Promise<ApprovalOutcome>;

export function createManagerPriceApproval() {
  const { getState, subscribe, setState } = createStore<{
    /** Settles the request for which the prompt shows. */
    readonly waiting: ((outcome: PriceApproval | null) => void) | null;
  }>({ waiting: null });
  const screens = createLatest();

  const requestApproval: RequestApproval = async (previousPrice, nextPrice) => {
    if (!isExistingPriceChange(previousPrice, nextPrice)) return undefined;
    const isShown = screens.hold();
    const session = getActiveCashierSession();
    const { profileRole, storeId } = authStore.getState();
    const role = session.cashierRole ?? session.profileRole ?? profileRole;
    const policy = await brivelApi.posPolicy.fetchPosPolicy(storeId);
    if (!isShown()) return null;
    if (!managerPriceApprovalRequired({ previousPrice, nextPrice, role, policy })) return undefined;
    if (getState().waiting) return null;
    return new Promise((waiting) => setState({ waiting }));
  };

  function settle(outcome: PriceApproval | null): void {
    const { waiting } = getState();
    setState({ waiting: null });
    waiting?.(outcome);
  }

  return {
    getState,
    subscribe,
    requestApproval,
    settle,
    /** The screen is gone, so nobody is left to approve. */
    leave(): void {
      screens.cancel();
      settle(null);
    },
  };
}
