import { brivelApi, type TimeClockStatus } from '@brivel/api';
import { askToConfirm, createStore } from '@brivel/core';
import { failureMessage } from '@brivel/core/values';
import type { QueryClient, QueryKey } from '@tanstack/react-query';
import { isWorkedBy } from '../register-access';
import { isOnBreak } from '../time-clock/sessions';
import { invalidateWorkday } from '../time-clock/workday-queries';

/** The break as the banner showed it when the button was pressed. */
export interface ShownBreak {
  readonly scope: string;
  readonly storeId: number;
  readonly userId: number;
  readonly sessionId: number;
  readonly statusKey: QueryKey;
}

interface EndBreakState {
  readonly running: boolean;
  /** Shown to that employee only. */
  readonly failure: { readonly scope: string; readonly userId: number; readonly message: string } | null;
}

/** Gives the status afterwards, or null when the employee stays on break. */
async function endBreak({ scope, storeId, userId, sessionId }: ShownBreak): Promise<TimeClockStatus | null> {
  function assertSameEmployee(): void {
    if (!isWorkedBy(scope, userId)) throw new Error('The signed-in employee changed. Please sign in again.');
  }
  assertSameEmployee();
  const isConfirmed = await askToConfirm({
    title: 'End your break and continue?',
    message: 'Your break ends now. Your working time resumes.',
    confirm: 'End break & continue',
    cancel: 'Stay on break',
  });
  assertSameEmployee();
  if (!isConfirmed) return null;

  const status = await brivelApi.workforce.status(storeId, userId);
  assertSameEmployee();
  const session = status.activeSession;
  if (session?.id !== sessionId) throw new Error('Your workday changed. Check your status before trying again.');
  if (session.status === 'ACTIVE') return status;
  if (!isOnBreak(session)) throw new Error('Your shift is no longer active. Open Time Clock to check your workday.');

  const activeSession = await brivelApi.workforce.endBreak({ storeId, userId });
  assertSameEmployee();
  if (activeSession?.status !== 'ACTIVE') throw new Error('Your break has not ended. Please try again.');
  return { ...status, activeSession };
}

/** Ends a break at the open register, which stays open. */
export function createEndBreakFlow(queryClient: QueryClient) {
  const store = createStore<EndBreakState>({ running: false, failure: null });

  async function run(shown: ShownBreak): Promise<void> {
    if (store.getState().running) return;
    store.setState({ running: true, failure: null });
    try {
      const status = await endBreak(shown);
      if (!status) return;
      queryClient.setQueryData(shown.statusKey, status);
      invalidateWorkday(queryClient);
    } catch (error) {
      const { scope, userId } = shown;
      store.setState({ failure: { scope, userId, message: failureMessage(error, 'Could not end your break.') } });
    } finally {
      store.setState({ running: false });
    }
  }

  return { getState: store.getState, subscribe: store.subscribe, run };
}
