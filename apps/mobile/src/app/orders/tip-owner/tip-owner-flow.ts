import { createLatest, createStore } from '@brivel/core';
import { errorMessage, numberOr } from '@brivel/core/values';
import {
  orderManagementRepository as repository,
  type TipOwnerAuditEntry,
  type TipOwnerChange,
} from '../load-and-save';
import { normalizeTipOwnerCandidates, type TipOwnerCandidate } from './tip-owner-candidates';

export interface ReassignTipOwnerModalProps {
  readonly visible: boolean;
  readonly cannabis?: boolean;
  readonly orderId: number;
  readonly storeId?: number | null;
  readonly tipAmount: number;
  readonly currentOwnerName?: string | null;
  readonly chargedByName?: string | null;
  readonly busy: boolean;
  readonly onClose: () => void;
  /** Reloads the order. */
  readonly onSaved: () => Promise<unknown> | void;
  readonly setMessage: (message: string | null) => void;
}

export interface TipOwnerState {
  readonly candidates: readonly TipOwnerCandidate[];
  readonly audit: readonly TipOwnerAuditEntry[];
  readonly selectedId: number | null;
  readonly typedId: string;
  readonly typedName: string;
  readonly reason: string;
  readonly loading: boolean;
  readonly saving: boolean;
  /** Also in the caller's message line, which this sheet covers. */
  readonly failure: string | null;
}

/** A typed id wins over a selected row. Null while nobody is chosen. */
export function tipOwnerChangeOf(state: TipOwnerState): TipOwnerChange | null {
  const reason = state.reason.trim() || null;
  if (state.typedId.trim()) {
    const newCashierId = numberOr(state.typedId, 0);
    return newCashierId > 0 ? { newCashierId, newCashierName: state.typedName.trim() || null, reason } : null;
  }
  if (state.selectedId === null) return null;
  const name = state.candidates.find(({ id }) => id === state.selectedId)?.name;
  return { newCashierId: state.selectedId, newCashierName: name ?? null, reason };
}

export function createTipOwnerFlow(host: () => ReassignTipOwnerModalProps) {
  const { getState, setState, subscribe } = createStore<TipOwnerState>({
    candidates: [],
    audit: [],
    selectedId: null,
    typedId: '',
    typedName: '',
    reason: '',
    loading: false,
    saving: false,
    failure: null,
  });
  const loads = createLatest();

  function report(failure: string | null): void {
    setState({ failure });
    host().setMessage(failure);
  }

  async function load(orderId: number, storeId: number): Promise<void> {
    const isCurrent = loads.begin();
    setState({ loading: true, failure: null });
    try {
      const [staff, audit] = await Promise.all([
        repository.fetchTipOwnerCandidates(storeId),
        // The earlier changes only inform; the tip can be moved without them.
        repository.fetchTipOwnerAudit(orderId).catch(() => []),
      ]);
      if (isCurrent()) setState({ candidates: normalizeTipOwnerCandidates(staff), audit });
    } catch (error) {
      if (isCurrent()) report(errorMessage(error, 'Failed to load tip owners.'));
    }
    if (isCurrent()) setState({ loading: false });
  }

  async function save(): Promise<void> {
    const change = tipOwnerChangeOf(getState());
    if (!change || getState().saving || host().busy) return;
    setState({ saving: true });
    report(null);
    try {
      await repository.reassignTipOwner(host().orderId, change);
      host().setMessage('Tip owner reassigned.');
      host().onClose();
      await host().onSaved();
    } catch (error) {
      report(errorMessage(error, 'Failed to reassign tip owner.'));
    }
    setState({ saving: false });
  }

  return {
    getState,
    subscribe,
    load,
    stopLoading: loads.cancel,
    save,
    select: (selectedId: number) => setState({ selectedId, typedId: '', typedName: '' }),
    // The selection is kept, and counts again once the typed id is cleared.
    typeId: (typedId: string) => setState({ typedId }),
    typeName: (typedName: string) => setState({ typedName }),
    typeReason: (reason: string) => setState({ reason }),
  };
}
