import type { UnknownRecord } from '@brivel/core/values';
import { sideTable } from '../commerce/state';

/** The state system that issues quotes, verifies cards and records dispenses. */
export const STATE_SYSTEM = 'DAV2I';

export type DemoLimitQuote = UnknownRecord & {
  readonly quoteId: string;
  readonly status: 'ALLOWED' | 'BLOCKED';
  readonly cartHash: string;
  readonly cartRevision: string;
  readonly roomType: string;
  readonly expiresAt: number;
  readonly totals: { readonly medicalUnits: string };
};

export const complianceStore = sideTable(() => ({
  quotes: new Map<string, DemoLimitQuote>(),
  /** The record of each order's last dispense. */
  orders: new Map<number, UnknownRecord>(),
  /** The guest id of the valid patient that a quote was made for. */
  quotePatients: new Map<string, number>(),
  /** The medical units dispensed to each patient. */
  medicalUsage: new Map<number, number>(),
  /** The purchase-limit categories that were chosen here, by product type. */
  limitCategories: new Map<string, string>(),
}));
