import type { ReadableStore } from '@brivel/core';
import type { RestaurantPosViewModel } from '@brivel/register';
import { useEffect, useState } from 'react';
import { useRunningFlow } from '../../common';
import { type MirroredTicket, startCheckpointMirror } from './checkpoint-mirror';
import { OfflineBanner } from './offline-banner';
import { createOfflineFirstPos } from './offline-first-pos';

const QUIET_PASS_MS = 2000;

interface RegisterOfflineWorkProps {
  readonly register: ReadableStore<MirroredTicket & Pick<RestaurantPosViewModel, 'operatingMenuId'>>;
}

/** The banner above the register, and with it the passes and the ticket's review copy. */
export function RegisterOfflineWork({ register }: RegisterOfflineWorkProps) {
  const [flow, { isOnline, isSyncing, pendingSyncCount, failedSyncCount }] = useRunningFlow(createOfflineFirstPos);
  useEffect(() => startCheckpointMirror(register), [register]);
  // The catalog's sync ends with the screen, and a register that has outlived its screen doesn't load again.
  useEffect(() => flow.startCatalogSync(register.getState().operatingMenuId), [flow, register]);

  // A pass with nothing to send would otherwise make the whole register jump twice a minute.
  const isSlowPass = useHasLasted(isSyncing, QUIET_PASS_MS);
  return (
    <OfflineBanner
      isOnline={isOnline}
      isSyncing={isSyncing && (isSlowPass || pendingSyncCount + failedSyncCount > 0)}
      pendingSyncCount={pendingSyncCount}
      failedSyncCount={failedSyncCount}
      onRetrySync={() => void flow.retryNow()}
    />
  );
}

function useHasLasted(isOn: boolean, milliseconds: number): boolean {
  const [hasLasted, setHasLasted] = useState(false);
  useEffect(() => {
    if (!isOn) return undefined;
    const timer = setTimeout(() => setHasLasted(true), milliseconds);
    return () => {
      clearTimeout(timer);
      setHasLasted(false);
    };
  }, [isOn, milliseconds]);
  return hasLasted;
}
