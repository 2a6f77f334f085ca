// No caller in the app.
import { numberOr } from '@brivel/core/values';

type Snapshot = { readonly totals?: { readonly subtotal?: number | null } | null } | null | undefined;

/** Dollars, not rounded. The value is dollars in the mode "custom", and a percentage in any mode but "none". */
export function calculateTipAmount(snapshot: Snapshot, mode: string, value?: number | string | null): number {
  if (mode === 'none') return 0;
  const chosen = numberOr(value, 0);
  return Math.max(0, mode === 'custom' ? chosen : (numberOr(snapshot?.totals?.subtotal, 0) * chosen) / 100);
}
