import { splitRepository, wasRefused } from '@brivel/api';
import { createWriteChain } from '@brivel/core';
import { buildSplitCheckPayloadFromSubOrder, type SplitCheck, splitDraftFingerprint } from '@brivel/sale-rules';
import { flushLatestSplitSave } from '../../split-guards';

type CheckIds = readonly (number | null)[];

interface DraftParts {
  readonly orderId: number;
  readonly latestChecks: () => readonly SplitCheck[];
  /** The ids of the unpaid checks, from the top. Never those of a draft that has been edited since. */
  readonly onIds: (ids: CheckIds) => void;
  readonly onSaved: () => void;
  readonly onFailure: (message: string) => void;
}

const unpaid = (checks: readonly SplitCheck[]) => checks.filter((check) => !check.paid);

/** Keeps the service's copy of the unpaid checks in step with the screen, one save after another. */
export function createDraftSaves({ orderId, latestChecks, onIds, onSaved, onFailure }: DraftParts) {
  const inTurn = createWriteChain();
  let queuedFingerprint: string | null = null;
  let savedFingerprint: string | null = null;
  let checkIds: CheckIds = [];
  /** The service may hold the last draft that was sent, or the one before. */
  let isInDoubt = false;

  async function send(checks: readonly SplitCheck[], fingerprint: string): Promise<void> {
    const payloads = unpaid(checks).map(buildSplitCheckPayloadFromSubOrder);
    try {
      const ids = await splitRepository.saveItemChecks(orderId, payloads);
      isInDoubt = false;
      savedFingerprint = fingerprint;
      onSaved();
      if (queuedFingerprint !== fingerprint) return;
      checkIds = payloads.map((_, index) => ids[index] ?? null);
      onIds(checkIds);
    } catch (error) {
      const failure = error instanceof Error && error.message ? error : new Error('Failed to save split checks.');
      isInDoubt = !wasRefused(error);
      onFailure(failure.message);
      throw failure;
    }
  }

  function queueLatest(): Promise<void> {
    const checks = latestChecks();
    const fingerprint = splitDraftFingerprint(checks);
    queuedFingerprint = fingerprint;
    return inTurn(() => send(checks, fingerprint));
  }

  return {
    /** For checks that come from the service: nothing of them waits to be saved. */
    adopt(checks: readonly SplitCheck[]): void {
      queuedFingerprint = savedFingerprint = splitDraftFingerprint(checks);
      checkIds = unpaid(checks).map((check) => check.id);
      isInDoubt = false;
    },

    saveInBackground(): void {
      if (splitDraftFingerprint(latestChecks()) === queuedFingerprint) return;
      // The failure is on the screen already, and the next flush tries again.
      queueLatest().catch(() => undefined);
    },

    flush: ({ needsIds }: { readonly needsIds: boolean }) =>
      flushLatestSplitSave({
        waitForQueuedSave: () => inTurn(async () => undefined),
        currentDraftFingerprint: () => splitDraftFingerprint(latestChecks()),
        savedDraftFingerprint: () => savedFingerprint,
        hasSaveError: () => isInDoubt,
        hasMissingIds: () => needsIds && checkIds.some((id) => !id),
        retrySave: queueLatest,
      }),

    /** The service knows a check by its place among the unpaid ones. */
    idAt: (position: number): number | null => checkIds[unpaid(latestChecks().slice(0, position)).length] ?? null,
  };
}
