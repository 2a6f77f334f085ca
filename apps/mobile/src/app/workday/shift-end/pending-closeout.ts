export const SHIFT_ENDED = 'Your shift has ended and the register is locked.';

/** What the shift end leaves for the lock card. */
export interface PendingShiftCloseout {
  readonly scope: string;
  readonly storeId: number;
  readonly userId: number;
  readonly sessionId: number;
  readonly notice: string;
}

function createCloseoutSlot() {
  let pending: PendingShiftCloseout | null = null;
  return {
    setPendingShiftCloseout: (closeout: PendingShiftCloseout): void => {
      pending = closeout;
    },
    /** Always empties the slot, so that no later sign-in finds another's shift in it. */
    takePendingShiftCloseout: (scope: string): PendingShiftCloseout | null => {
      const taken = pending;
      pending = null;
      return taken?.scope === scope ? taken : null;
    },
  };
}

export const { setPendingShiftCloseout, takePendingShiftCloseout } = createCloseoutSlot();
