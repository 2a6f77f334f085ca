/*
 * Polls the card and cash ledgers while started and keeps their rows in one store for the screen.
 * A person's decision on cash runs through a question, the ledger write and a fresh read, so the
 * rows shown come from the ledgers and not from the decision itself. Draft import stands apart: it
 * hands a checkpoint to the register and touches no rows. Failures from the cash read, the cash
 * decision and the import share one error field, and no later success clears it.
 */
import {
  askToConfirm,
  createLatest,
  createStore,
  getActiveOfflineRuntimeScope,
  isOfflineRuntimeScopeActive,
  tell,
} from '@brivel/core';
import { errorMessage } from '@brivel/core/values';
import type { Stop } from '@brivel/device';
import {
  type NativeCardRow,
  nativeCashSummaries,
  type NativeCashSummary,
  openNativeCardRows,
  reviewCashIntent,
} from '@brivel/offline';
import type { RestaurantCheckpoint } from '@brivel/records';
import { importHostedDraft } from '@brivel/register';

const PERIOD_MS = 5000;

/**
 * The keys are the very decisions handed to reviewCashIntent, so the question a person answers and
 * the decision that is written come from one entry.
 */
const CASH_QUESTIONS = {
  COLLECTED: {
    message: 'Confirm that cash was already collected for this original intent. This will not collect another payment.',
    confirm: 'Cash was collected',
  },
  NOT_COLLECTED: {
    message: 'Confirm no cash was collected. Only an unconfirmed intent can be cancelled.',
    confirm: 'No cash was collected',
  },
} as const;

interface RecoveryState {
  readonly cardRows: readonly NativeCardRow[];
  /** Null until the ledger has been read. */
  readonly cashRows: readonly NativeCashSummary[] | null;
  /** The last failure. It stays. */
  readonly error: string;
}

export const isUnconfirmed = ({ state }: NativeCashSummary): boolean => state === 'AWAITING_CASH_CONFIRMATION';

/** A ledger holds every sale ever taken, and the ones that wait for a person would be its very last. */
const unconfirmedFirst = (rows: readonly NativeCashSummary[]) => [
  ...rows.filter(isUnconfirmed),
  ...rows.filter((row) => !isUnconfirmed(row)),
];

/** The two ledgers as the device work screen shows them, and what a person may decide there. */
export function createRecoveryFlow() {
  const store = createStore<RecoveryState>({ cardRows: [], cashRows: null, error: '' });
  const showings = createLatest();
  const showFailure = (error: unknown, fallback: string) => store.setState({ error: errorMessage(error, fallback) });

  async function readLedgers(): Promise<void> {
    // Taken before the wait, so that a read still running when the flow is stopped does not write
    // to the store afterwards.
    const isShown = showings.hold();
    // Rows read under one scope must not appear under the next, so the scope at the start is
    // compared again once both reads have settled.
    const scope = getActiveOfflineRuntimeScope();
    // Settled one by one: if one ledger fails, the other's rows are still taken, and the failed
    // one keeps the rows it showed before.
    const [cards, cash] = await Promise.allSettled([openNativeCardRows(), nativeCashSummaries()]);
    if (!isShown() || !isOfflineRuntimeScopeActive(scope)) return;
    // Both ledgers lie in one file, so the cash ledger's failure speaks for the two.
    if (cards.status === 'fulfilled') store.setState({ cardRows: cards.value });
    if (cash.status === 'fulfilled') store.setState({ cashRows: unconfirmedFirst(cash.value) });
    else showFailure(cash.reason, 'Device cash ledger unavailable.');
  }

  return {
    getState: store.getState,
    subscribe: store.subscribe,

    start(): Stop {
      // The timer first fires after five seconds, so the first read is started by hand.
      void readLedgers();
      const timer = setInterval(() => void readLedgers(), PERIOD_MS);
      return () => {
        clearInterval(timer);
        showings.cancel();
      };
    },

    async reviewCash(saleId: string, decision: keyof typeof CASH_QUESTIONS): Promise<void> {
      const { message, confirm } = CASH_QUESTIONS[decision];
      const isConfirmed = await askToConfirm({
        title: 'Verify physical cash',
        message,
        confirm,
        cancel: 'Back',
      });
      if (!isConfirmed) return;
      try {
        await reviewCashIntent(saleId, decision);
      } catch (error) {
        showFailure(error, 'Could not resolve cash intent.');
      }
      // Read after a failure too, since the rows on screen may no longer match the ledger. Without
      // this the outcome would wait for the next tick.
      await readLedgers();
    },

    async importDraft(checkpoint: RestaurantCheckpoint): Promise<void> {
      try {
        await importHostedDraft(checkpoint);
      } catch (error) {
        // Returning here keeps the message about a saved draft from following a failed import.
        return showFailure(error, 'Could not import draft.');
      }
      await tell(
        'Draft saved on this device',
        'Return to the register and reload its cached catalog to open this draft. Prices, identity and payment eligibility will be checked again.',
      );
    },
  };
}

export interface OfRecovery {
  readonly flow: ReturnType<typeof createRecoveryFlow>;
}
