export interface LoyaltyProgram {
  /** Null for the program of the whole tenant. */
  readonly storeId?: number | null;
  readonly enabled: boolean;
  readonly pointsPerDollar: number;
  readonly directOrderingBonusMultiplier: number;
}

export type LoyaltyProgramScope = 'all' | 'store';

export function defaultLoyaltyProgram(storeId?: number | null): LoyaltyProgram {
  return { storeId: storeId ?? null, enabled: false, pointsPerDollar: 5, directOrderingBonusMultiplier: 1 };
}

/** No caller in the app. */
export function loyaltyProgramScope(program: Pick<LoyaltyProgram, 'storeId'>): LoyaltyProgramScope {
  return program.storeId == null ? 'all' : 'store';
}

/** No caller in the app. */
export function storeIdForLoyaltyProgramScope(scope: LoyaltyProgramScope, storeId: number | null): number | null {
  return scope === 'all' ? null : storeId;
}
