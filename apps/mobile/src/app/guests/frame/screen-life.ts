import { captureOfflineOwner } from '@brivel/core';
import type { Stop } from '@brivel/device';

/** A screen acts for whoever was at the register when it opened, and only until it closes. */
export function createScreenLife() {
  const owner = captureOfflineOwner();
  let shown = false;
  return {
    owner,
    isShown: () => shown,
    isCurrent: () => shown && owner.isCurrent(),
    open(): Stop {
      shown = true;
      return () => {
        shown = false;
      };
    },
  };
}
