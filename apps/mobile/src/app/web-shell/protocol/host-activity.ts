import type { BridgeReply } from './bridge-reply';

type ActivityCount = 'activePayment' | 'activeMutation' | 'activePrint' | 'readerHandoff' | 'durablePending';

/** What the device is busy with. The page asks before it swaps itself for a newer release. */
export interface HostActivity extends Readonly<Record<ActivityCount, number>> {
  readonly unpersistedDraft: boolean;
  readonly unresolvedOutcome: boolean;
}

export const IDLE_ACTIVITY: HostActivity = Object.freeze({
  activePayment: 0,
  activeMutation: 0,
  activePrint: 0,
  readerHandoff: 0,
  unpersistedDraft: false,
  unresolvedOutcome: false,
  durablePending: 0,
});

/** Work that is stored and only waits for its upload outlasts an update, so it doesn't count. */
export function canActivateUpdate(activity: HostActivity): boolean {
  const { activePayment, activeMutation, activePrint, readerHandoff } = activity;
  const isIdle = [activePayment, activeMutation, activePrint, readerHandoff].every((count) => count === 0);
  return isIdle && !activity.unpersistedDraft && !activity.unresolvedOutcome;
}

export function hostActivityResponse(requestId: string, activity: Partial<HostActivity>, reason: string): BridgeReply {
  const safe = canActivateUpdate({ ...IDLE_ACTIVITY, ...activity });
  return { type: 'HOST_ACTIVITY_RESULT', requestId, payload: safe ? { safe } : { safe, reason } };
}

/** No caller in the app. */
export function createActivityTracker(onChange: (activity: HostActivity) => void = () => undefined) {
  let activity = IDLE_ACTIVITY;
  const snapshot = (): HostActivity => ({ ...activity });

  function update(change: Partial<HostActivity>): void {
    activity = { ...activity, ...change };
    onChange(snapshot());
  }

  return {
    snapshot,
    update,
    /** Gives the way to end it, which counts once. */
    begin(count: ActivityCount): () => void {
      let hasEnded = false;
      update({ [count]: activity[count] + 1 });
      return () => {
        if (hasEnded) return;
        hasEnded = true;
        update({ [count]: Math.max(0, activity[count] - 1) });
      };
    },
  };
}
