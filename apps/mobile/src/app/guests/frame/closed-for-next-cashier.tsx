import { getActiveCashierSession, subscribeActiveCashierSession } from '@brivel/core';
import { useEffect, useEffectEvent, type ReactNode } from 'react';

interface ClosedForNextCashierProps {
  readonly onClose: () => void;
  readonly children: ReactNode;
}

/**
 * A guest's screen acts only for whoever opened it, and a hand-over to the register leaves it open. The next cashier
 * would find the last guest's licence there, above buttons that do nothing.
 */
export function ClosedForNextCashier({ onClose, children }: ClosedForNextCashierProps) {
  const close = useEffectEvent(onClose);
  useEffect(() => {
    let last = getActiveCashierSession();
    return subscribeActiveCashierSession(() => {
      const now = getActiveCashierSession();
      // While nobody is at the register, the same person may still come back to what they typed.
      if (now.cashierId === null) return;
      if (now.cashierId !== last.cashierId || now.stationId !== last.stationId || now.drawerId !== last.drawerId)
        close();
      last = now;
    });
  }, []);
  return children;
}
